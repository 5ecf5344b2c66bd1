import { Image, Keyboard, StyleSheet, View } from 'react-native';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Images, Look, Metrics } from '../../shell/theme';
import { Accessors } from '../../storage/Accessors';
import { SearchField } from '../../widgets/fields/SearchField';
import { Touch } from '../../widgets/Touch';

/** Account type of a school. Other accounts have no filter button, because only schools have levels and classes. */
const SCHOOL_ACCOUNT_TYPE = 1;

type AddLearnerSearchBarProps = { value: string; onChangeText: (text: string) => void };

export function AddLearnerSearchBar(props: AddLearnerSearchBarProps) {
  const send = useSend();
  const role = useRead(StoreSelectors.getUserCurrentGroupRoleInfo);
  const open = () => {
    Keyboard.dismiss();
    send(ActionCreators.uiForumAddLearnerShowFilterModal(true));
  };
  return (
    <View style={styles.bar}>
      <SearchField {...props} autoCapitalize="none" />
      {Accessors.Account.getAccountType(role) === SCHOOL_ACCOUNT_TYPE && (
        <Touch aria-label="Filter" onPress={open} style={styles.filter}>
          <Image source={Images.librarySliderIcon} tintColor={Look.iconColor} style={styles.icon} />
        </Touch>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingTop: Look.space.s,
    paddingHorizontal: Metrics.marginHorizontal,
  },
  filter: { borderRadius: Look.radius.round },
  icon: { width: 22, height: 22 },
});
