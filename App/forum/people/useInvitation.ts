import type { GroupChange, NewGroup } from '../../shell/navigation/NavActions';
import { ActionCreators, type AppAction } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import type { ForumUserInfo } from '../../storage/records';
import { ToastHelper } from '../../widgets/ToastHelper';
import type { ForumRequest } from '../state/ForumState';
import { useIsAsking, useRequestEnd } from '../useRequestEnd';

/** Asks for everybody: the service marks nobody as a member of this topic. */
const NO_TOPIC = '00000000-0000-0000-0000-000000000000';

type Invitation = {
  request: ForumRequest;
  /** Who is in already. */
  members: ForumUserInfo[];
  topicId: string;
  inviting: (selected: string[]) => AppAction;
  /** Once the server has them. */
  done: AppAction[];
};

/** What the chosen people are for: a private topic by its id, or a group. */
export function useInvitation(target: string | NewGroup | GroupChange | undefined) {
  const send = useSend();
  const accountId = useRead(StoreSelectors.getUserGroupAccountId) ?? 0;
  const openTopic = useRead(
    StoreSelectors.getCurrentOpenTopic,
    typeof target === 'string' ? target : undefined,
  );
  const invitation = invitationTo(target, openTopic?.id, openTopic?.users);
  const { request, members, topicId, inviting, done } = invitation;

  useRequestEnd(request, (hasFailed) => {
    if (!hasFailed) for (const action of done) send(action);
  });
  const invite = (selected: string[]) => {
    if (request === 'inviteCreateGroupChat' && selected.length === 0) {
      ToastHelper.showError('Attention!', 'Please select atleast 1 user');
    } else send(inviting(selected));
  };
  const load = ActionCreators.forumGetAllUsers2Attempt(accountId, topicId);
  return { members, load, invite, isSending: useIsAsking(request) };
}

function invitationTo(
  target: string | NewGroup | GroupChange | undefined,
  openTopicId = '',
  topicUsers: ForumUserInfo[] = [],
): Invitation {
  if (typeof target !== 'object') {
    const id = target ?? openTopicId;
    return {
      request: 'invitePrivateTopicUsers',
      members: topicUsers,
      topicId: id,
      inviting: (individualUsers) =>
        ActionCreators.forumInvitePrivateTopicUsersAttempt({ individualUsers, id }),
      done: [ActionCreators.forumGetTopicDetailAttempt(id), ActionCreators.navBack()],
    };
  }
  if (target.categoryType === 'AddUsersToChat') {
    const { id, users } = target;
    return {
      request: 'inviteAddUsersToChat',
      members: users,
      topicId: NO_TOPIC,
      inviting: (selected) =>
        ActionCreators.forumAddUsersToChatAttempt({
          topicId: id,
          usersId: selected.filter((key) => !users.some((user) => user.id === key)),
        }),
      done: [ActionCreators.navBack()],
    };
  }
  const { topicName, description, topicImage = null } = target;
  return {
    request: 'inviteCreateGroupChat',
    members: [],
    topicId: NO_TOPIC,
    inviting: (To) =>
      ActionCreators.forumCreateGroupChatAttempt({
        Title: topicName,
        Content: description,
        GroupImageFile: topicImage,
        To,
      }),
    done: [ActionCreators.navPopToTop(), ActionCreators.forumGetAllGroupChatAttempt()],
  };
}
