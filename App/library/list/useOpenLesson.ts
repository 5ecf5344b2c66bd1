import { useCallback, useEffect, useRef } from 'react';
import { Keyboard } from 'react-native';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { AnalyticsBridge } from '../../shell/store/AnalyticsBridge';
import { useSend } from '../../shell/store/hooks';
import { Accessors } from '../../storage/Accessors';
import type { Le } from '../../storage/records';
import { showAlert } from '../../widgets/layers/showAlert';

const NOTIFY = 'OK';

/**
 * Returns a function that opens a lesson. Users who teach the lesson are first asked whether to notify the learners.
 * The function doesn't change when `les` changes, so that the cards aren't rendered again.
 */
export function useOpenLesson(les: readonly Le[]) {
  const send = useSend();
  const currentLes = useRef(les);
  useEffect(() => {
    currentLes.current = les;
  }, [les]);

  return useCallback(
    async (leId: number, sessionId: number) => {
      Keyboard.dismiss();
      const entries = currentLes.current.filter((entry) => Accessors.LE.getId(entry) === leId);
      const le = entries.find((entry) => (entry.SessionId ?? 0) === sessionId);
      if (!le) return;
      // A user may teach the lesson in one session and be a learner in another. The owner of the lesson teaches it in
      // all sessions. Owners also have a copy of their own (session 0), which is listed first.
      const hasOwnCopy = entries[0]?.SessionId === 0 && sessionId !== 0;
      const isTeaching = hasOwnCopy || Accessors.LE.isFacilitator(le);
      const choice =
        isTeaching &&
        (await showAlert('Notify learners', 'Send a push notification to learners?', [
          { text: 'Cancel', style: 'cancel' },
          { text: NOTIFY },
        ]));
      if (choice === NOTIFY) send(ActionCreators.leSendPushNotificationAttempt(leId, sessionId));
      const name = Accessors.LE.getName(le);
      if (!isTeaching || choice === NOTIFY)
        AnalyticsBridge.setGeneralAnalytics('open_le', 'le_id', leId, sessionId, name);
      send(ActionCreators.navToExperienceView(leId, sessionId, name));
    },
    [send],
  );
}
