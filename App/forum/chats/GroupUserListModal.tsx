import { StyleSheet, Text, View } from 'react-native';
import { useIsOnTop } from '../../shell/navigation/useIsOnTop';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Look } from '../../shell/theme';
import { Accessors } from '../../storage/Accessors';
import type { ForumUserInfo } from '../../storage/records';
import { Icon } from '../../widgets/Icon';
import { Dialog } from '../../widgets/layers/Dialog';
import { Touch } from '../../widgets/Touch';
import { textStyles } from '../../widgets/textStyles';
import { fullNameOf, PersonPicture } from '../people/PersonPicture';

type GroupUserListModalProps = {
  cardKey: string;
  onRemoveUserPressed?: (userId: string) => void;
};

/** Lists the members of a private topic or a group chat. Opened by the action `uiForumUserListModal`. */
export function GroupUserListModal({ cardKey, onRemoveUserPressed }: GroupUserListModalProps) {
  const send = useSend();
  const isOnTop = useIsOnTop(cardKey);
  const list = useRead(StoreSelectors.getUiForumUserListModal);
  const role = useRead(StoreSelectors.getUserCurrentGroupRoleInfo);
  const { admin, users = [], forumUserId, removeUser } = list;
  const isAdmin = !!admin?.id && admin.id === forumUserId;
  // Learners must not see each other's e-mail addresses, except in a group that they have created.
  const showsEmail = Accessors.Account.getGroupName(role) !== 'Learner' || isAdmin;

  const close = () => send(ActionCreators.uiForumUserListModal({ visible: false }));
  const remove = (id: string) => {
    close();
    onRemoveUserPressed?.(id);
  };
  return (
    <Dialog
      isOpen={list.visible && isOnTop}
      onClose={close}
      title={list.title ?? 'Group User List'}
      buttons={[{ text: 'Close', kind: 'plain', onPress: close }]}
    >
      <View style={styles.list}>
        {admin?.id && <UserRow person={admin} name={`${fullNameOf(admin)} (Admin)`} showsEmail />}
        {users
          .filter(({ id }) => id !== admin?.id)
          .map((user) => (
            <UserRow
              key={user.id}
              person={user}
              name={fullNameOf(user)}
              showsEmail={showsEmail}
              onRemove={removeUser && user.id !== forumUserId ? remove : undefined}
            />
          ))}
      </View>
    </Dialog>
  );
}

type UserRowProps = {
  person: ForumUserInfo;
  name: string;
  showsEmail: boolean;
  onRemove?: (id: string) => void;
};

const UserRow = ({ person, name, showsEmail, onRemove }: UserRowProps) => (
  <View style={styles.person}>
    <PersonPicture person={person} size={44} />
    <View style={styles.names}>
      <Text style={textStyles.strong}>{name}</Text>
      {showsEmail && (
        <Text style={textStyles.small} numberOfLines={1}>
          {person.email}
        </Text>
      )}
    </View>
    {onRemove && (
      <Touch aria-label={`Remove ${name}`} onPress={() => onRemove(person.id ?? '')}>
        <Icon name="user-minus" color={Look.errorColor} />
      </Touch>
    )}
  </View>
);

const styles = StyleSheet.create({
  list: { gap: Look.space.s, paddingVertical: Look.space.s },
  person: { flexDirection: 'row', alignItems: 'center', gap: Look.space.m },
  names: { flex: 1, minWidth: 0 },
});
