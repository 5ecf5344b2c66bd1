import { useEffect, useState } from 'react';
import { LogBox, View } from 'react-native';
import { Provider } from 'react-redux';
import { isTablet } from '../platform/device';
import { lockPortrait } from '../platform/orientation';
import { Overlays } from '../widgets/Overlays';
import { createStore } from './CreateStore';
import { NavigationRoot } from './navigation/NavigationRoot';
import { listenForPushes } from './PushMessages';
import { DebugConfig } from './store/Config';
import { EventLog } from './store/EventLog';
import { Metrics } from './theme';

const NOTCH = 35;

export function App() {
  const [store] = useState(createStore);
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
