import { useEffect } from 'react';
import { LogBox, StatusBar } from 'react-native';
import { Provider } from 'react-redux';
import { isTablet } from '../../platform/device';
import { lockPortrait } from '../../platform/page/orientation';
import { ScreenInsetsProvider } from '../../platform/page/screenInsets';
import { Overlays } from '../../widgets/layers/Overlays';
import { NavigationRoot } from '../frame/NavigationRoot';
import { DebugConfig } from '../store/Config';
import { EventLog } from '../store/EventLog';
import type { AppStore } from './CreateStore';
import { listenForPushMessages } from './PushMessages';

export function App({ store }: { store: AppStore }) {
  useEffect(() => {
    LogBox.ignoreAllLogs(!DebugConfig.yellowBox);
    const allowRotationOnTablets = async () => lockPortrait(!(await isTablet()));
    allowRotationOnTablets().catch(EventLog.logError);
    const stopListeningPromise = listenForPushMessages(store.dispatch).catch(EventLog.logError);
    return () => void stopListeningPromise.then((stop) => stop?.());
  }, [store]);
  return (
    <Provider store={store}>
      <ScreenInsetsProvider>
        <StatusBar barStyle="dark-content" />
        <Overlays>
          <NavigationRoot />
        </Overlays>
      </ScreenInsetsProvider>
    </Provider>
  );
}
