import { useEffect, useState } from 'react';
import { View } from 'react-native';
import { Provider } from 'react-redux';
import { isTablet } from '../platform/device';
import { keepApp } from '../platform/keepApp';
import { lockPortrait } from '../platform/orientation';
import { Overlays } from '../widgets/Overlays';
import { createStore } from './CreateStore';
import { EventLog } from './EventLog';
import { NavigationRoot } from './navigation/NavigationRoot';
import { listenForPushes } from './PushMessages';
import { Metrics } from './theme';

const NOTCH = 35;

export function App() {
  const [store] = useState(createStore);
  useEffect(() => {
    const setUp = async () => {
      await lockPortrait(!(await isTablet()));
      await listenForPushes(store.dispatch);
      await keepApp();
    };
    setUp().catch(EventLog.logError);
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
