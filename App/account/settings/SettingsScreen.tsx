import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { SwitchMark } from '../../widgets/fields/SwitchMark';
import { SettingsPage } from './SettingsPage';
import { SettingsRow } from './SettingsRow';

const {
  navToSettingsSwitchRoles,
  navToSettingsProfile,
  navToSettingsPhoto,
  navToSettingsPassword,
  navToSettingsOfflineChat,
  navToSettingsAbout,
  navToUserList,
} = ActionCreators;

export function SettingsScreen() {
  const send = useSend();
  const isConfirmed = useRead(StoreSelectors.getUserEmailConfirmed);
  const roleKey = useRead(StoreSelectors.getUserGroupExtId);
  const mayUseBluetoothChat = useRead(StoreSelectors.getUserBluetoothChatAccess, roleKey);
  const isOffline = useRead(StoreSelectors.getUserOfflineSetting);
  const isDeviceOnline = useRead(StoreSelectors.getIsDeviceOnline);

  return (
    <SettingsPage>
      <SettingsRow
        text="Switch Roles"
        testID="switchRoles"
        icon="users"
        onPress={() => send(navToSettingsSwitchRoles())}
      />
      <SettingsRow
        text="Profile"
        testID="profileItem"
        icon="user"
        onPress={() => send(navToSettingsProfile())}
      />
      {isConfirmed && (
        <>
          <SettingsRow
            text="Photo"
            testID="photoItem"
            icon="camera"
            onPress={() => send(navToSettingsPhoto())}
          />
          <SettingsRow
            text="Password"
            testID="pwdItem"
            icon="lock"
            onPress={() => send(navToSettingsPassword())}
          />
        </>
      )}
      <SettingsRow
        text="My User List"
        testID="userListItem"
        icon="user-plus"
        onPress={() => send(navToUserList())}
      />
      {mayUseBluetoothChat && (
        <SettingsRow
          text="Offline chat"
          testID="offlineChat"
          icon="messages-square"
          onPress={() => send(navToSettingsOfflineChat())}
        />
      )}
      <SettingsRow
        text="Offline mode"
        testID="offlineMode"
        icon="wifi-off"
        role="switch"
        aria-checked={isOffline}
        disabled={!isDeviceOnline}
        onPress={() => send(ActionCreators.userSetOffline(!isOffline))}
      >
        <SwitchMark isOn={isOffline} isDisabled={!isDeviceOnline} />
      </SettingsRow>
      <SettingsRow
        text="About"
        testID="aboutItem"
        icon="info"
        onPress={() => send(navToSettingsAbout())}
      />
    </SettingsPage>
  );
}
