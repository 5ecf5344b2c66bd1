import { addNetworkStateListener, getNetworkStateAsync, type NetworkState } from 'expo-network';
import { AppState } from 'react-native';
import type { Store } from 'redux';
import { onAppLink } from '../../platform/links';
import { listenToBackButton } from '../../platform/page/backButton';
import { onNotificationPress, onPushMessage } from '../../platform/push';
import { abortRequests, noteAppHidden } from '../../services/request';
import { closeTopLayer, layers } from '../../widgets/layers/layers';
import { backActions, countBackSteps } from '../navigation/backSteps';
import { getDeepLink } from '../navigation/DeepLinks';
import { actionsForLink } from '../navigation/followLink';
import { firstPageOf } from '../navigation/router';
import { ActionCreators, type AppAction } from '../store/ActionCreators';
import { type AppStateName, todayText } from '../store/AppSlice';
import type { RootState } from '../store/RootReducer';
import { StoreSelectors } from '../store/StoreSelectors';

const ONE_MINUTE_MS = 60_000;

const isAppStateName = (name: string): name is AppStateName =>
  ['active', 'background', 'inactive'].includes(name);

const countOpenLayers = () => layers.get().filter(({ isClosing }) => !isClosing).length;

/**
 * Handles the system's events: network, app state, links, push messages and the back button. Returns a function that
 * removes the listeners.
 */
export function listenToSystem(store: Store<RootState, AppAction>): () => void {
  const send = (...actions: AppAction[]) => {
    for (const action of actions) store.dispatch(action);
  };
  const loadComments = () =>
    send(ActionCreators.leListAllCommentsAttempt(), ActionCreators.assessmentListCommentsAttempt());
  let wasConnected: boolean | undefined;
  // Read the network state at the start. Otherwise, the first loss of the network would not abort the running requests.
  // If the device is offline at the start, `wasConnected` stays undefined, so that going online doesn't abort the first
  // requests.
  void getNetworkStateAsync().then(({ isConnected }) => {
    if (isConnected) wasConnected ??= true;
  });
  let lastNetworkState = '';
  const reportNetworkState = (state: NetworkState) => {
    lastNetworkState = JSON.stringify(state);
    const { isConnected = false } = state;
    if (wasConnected === !isConnected) abortRequests();
    wasConnected = isConnected;
    send(ActionCreators.appCheckConnectivity(isConnected));
  };
  /**
   * Ignores reports that repeat the last network state. Android sends one for each change of the signal strength: on a
   * train, so often that each connection check would be cancelled by the next one.
   */
  const onNetworkChange = (state: NetworkState) => {
    if (JSON.stringify(state) !== lastNetworkState) reportNetworkState(state);
  };

  /**
   * Updates the current day in the store. Called every minute, because a single timer for midnight would be late if the
   * device sleeps.
   */
  function updateToday(isAppInUse: boolean) {
    const today = todayText();
    const previousDay = StoreSelectors.getToday(store.getState());
    if (today !== previousDay)
      send(ActionCreators.appSetToday(today, isAppInUse ? previousDay : undefined));
  }

  function onAppStateChange(nextState: string) {
    if (!isAppStateName(nextState) || nextState === StoreSelectors.getAppState(store.getState()))
      return;
    send(ActionCreators.appSetState(nextState));
    if (nextState !== 'active') return noteAppHidden();
    updateToday(false);
    void getNetworkStateAsync().then(reportNetworkState);
    if (StoreSelectors.getAuthAccessToken(store.getState())) loadComments();
  }

  /** Opens a link that has just arrived. If no user is signed in, the link is kept until after the sign-in. */
  async function openNewLink() {
    if (!firstPageOf(StoreSelectors.getNavigationState(store.getState()))) return;
    const link = await getDeepLink(StoreSelectors.getAuthGuestStatus(store.getState()));
    if (link) send(...actionsForLink(link, store.getState()));
  }

  function goBack() {
    if (closeTopLayer()) return true;
    const actions = backActions(store.getState());
    send(...actions);
    return actions.length > 0;
  }

  const appState = AppState.addEventListener('change', onAppStateChange);
  // The app may be in the background already, because a silent push message can start it there.
  onAppStateChange(AppState.currentState ?? 'active');
  const networkListener = addNetworkStateListener(onNetworkChange);
  const dayTimer = setInterval(
    () => updateToday(StoreSelectors.getAppState(store.getState()) === 'active'),
    ONE_MINUTE_MS,
  );
  const cleanups = [
    onAppLink(() => void openNewLink()),
    onNotificationPress(() => void openNewLink()),
    onPushMessage(loadComments),
    listenToBackButton({
      goBack: goBack,
      countBackSteps: () => countOpenLayers() + countBackSteps(store.getState()),
      listen(listener) {
        const listeners = [store.subscribe(listener), layers.listen(listener)];
        return () => listeners.forEach((unsubscribe) => unsubscribe());
      },
    }),
  ];
  return () => {
    appState.remove();
    networkListener.remove();
    clearInterval(dayTimer);
    for (const stop of cleanups) stop();
  };
}
