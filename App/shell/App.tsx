import { useEffect, useState } from 'react';
import { Provider } from 'react-redux';
import { isTablet } from '../platform/device';
import { keepApp } from '../platform/keepApp';
import { lockPortrait } from '../platform/orientation';
import { Overlays } from '../widgets/Overlays';
import { createStore } from './CreateStore';
import { EventLog } from './EventLog';
import { NavigationRoot } from './navigation/NavigationRoot';
import { listenForPushes } from './PushMessages';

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
      <Overlays>
        <NavigationRoot />
      </Overlays>
    </Provider>
  );
}
