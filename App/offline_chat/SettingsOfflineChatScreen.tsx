import { useEffect, useEffectEvent, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { isIos } from '../platform/device';
import { ActionCreators } from '../shell/store/ActionCreators';
import { useRead, useSend } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { Look } from '../shell/theme';
import { SwitchMark } from '../widgets/fields/SwitchMark';
import { showAlert } from '../widgets/layers/showAlert';
import { ListRow } from '../widgets/lists/ListRow';
import { textStyles } from '../widgets/textStyles';
import type { OfflineChatSettings } from './OfflineChatSlice';

type Setting = {
  name: keyof OfflineChatSettings;
  title: string;
  textWhenOn: string;
  textWhenOff: string;
};

const ALL_SETTINGS: readonly Setting[] = [
  {
    name: 'initOnStart',
    title: 'Initialize when app starts',
    textWhenOn:
      'Bluetooth chat will be started when the app starts. You will receive messages wherever you are in the app.',
    textWhenOff: 'Bluetooth chat will only be started when you are in the Chats tab.',
  },
  {
    name: 'backgroundMode',
    title: 'Background Mode',
    textWhenOn:
      'Bluetooth chat will still be running even when app is in the background. You will still receive messages if the app is in the background',
    textWhenOff:
      'Bluetooth still will not be running if app is in the background. You will no longer receive messages if app is in the background.',
  },
];
/** The setting for the background mode exists only on iOS. On Android, the chat always runs in the background. */
const availableSettings = ALL_SETTINGS.filter(({ name }) => isIos || name !== 'backgroundMode');

export function SettingsOfflineChatScreen() {
  const send = useSend();
  const settings = useRead(StoreSelectors.getOfflineChatSettings);
  const unavailableText = useRead(StoreSelectors.getOfflineChatUnavailableText);
  const [initialSettings] = useState(settings);

  const offerRestart = useEffectEvent(async () => {
    if (availableSettings.every(({ name }) => settings[name] === initialSettings[name])) return;
    const choice = await showAlert(
      'Settings have changed',
      'These changes will come into effect the next time the app is restarted. Restart now?',
      [{ text: 'Not now', style: 'cancel' }, { text: 'OK' }],
    );
    if (choice === 'OK') send(ActionCreators.offlineChatRestartApp());
  });
  useEffect(() => () => void offerRestart(), []);

  return (
    <ScrollView contentContainerStyle={styles.page}>
      {availableSettings.map(({ name, title, textWhenOn, textWhenOff }) => (
        <View key={name} style={styles.choice}>
          <ListRow
            title={title}
            role="switch"
            aria-label={title}
            aria-checked={settings[name]}
            onPress={() => send(ActionCreators.offlineChatChangeSetting(name, !settings[name]))}
            right={<SwitchMark isOn={settings[name]} />}
          />
          <Text style={[textStyles.small, styles.text]}>
            {settings[name] ? textWhenOn : textWhenOff}
          </Text>
        </View>
      ))}
      <Text style={[textStyles.small, styles.text]}>{unavailableText}</Text>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: Look.column.read,
  choice: { marginBottom: Look.space.xl },
  text: { paddingHorizontal: Look.space.l, paddingTop: Look.space.s },
});
