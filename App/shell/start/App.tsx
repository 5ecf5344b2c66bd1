import { useEffect } from 'react';
import { LogBox, View } from 'react-native';
import { Provider } from 'react-redux';
import { isTablet } from '../../platform/device';
import { lockPortrait } from '../../platform/orientation';
import { Overlays } from '../../widgets/Overlays';
import { NavigationRoot } from '../frame/NavigationRoot';
import { DebugConfig } from '../store/Config';
import { EventLog } from '../store/EventLog';
import { Metrics } from '../theme';
import type { AppStore } from './CreateStore';
import { listenForPushes } from './PushMessages';

const NOTCH = 35;

export function App({ store }: { store: AppStore }) {
  useEffect(() => {
    LogBox.ignoreAllLogs(!DebugConfig.yellowBox);
    const turnOnTablets = async () => lockPortrait(!(await isTablet()));
    turnOnTablets().catch(EventLog.logError);
    listenForPushes(store.dispatch).catch(EventLog.logError);
  }, [store]);
  return (
    <Provider store={store}>
      <View style={{ flex: 1, paddingTop: Metrics.isIphoneX ? NOTCH : 0 }}>
        <Overlays>
          <NavigationRoot />
        </Overlays>
      </View>
    </Provider>
  );
}
