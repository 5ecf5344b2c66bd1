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
 * Opens a lesson of the list. Whoever teaches it may tell the learners that it begins. The function stays the same while
 * the list changes, so that no card is drawn again for it.
 */
export function useOpenLesson(les: readonly Le[]) {
  const send = useSend();
  const shown = useRef(les);
  useEffect(() => {
    shown.current = les;
  }, [les]);

  return useCallback(
    async (leId: number, sessionId: number) => {
      Keyboard.dismiss();
      const entries = shown.current.filter((entry) => Accessors.LE.getId(entry) === leId);
      const le = entries.find((entry) => (entry.SessionId ?? 0) === sessionId);
      if (!le) return;
      // Who teaches a lesson in one session may learn in another; who has a copy of their own first of all, gave it out.
      const hasOwnCopy = entries[0]?.SessionId === 0 && sessionId !== 0;
      const isTeaching = hasOwnCopy || Accessors.LE.isFacilitator(le);
      const answer =
        isTeaching &&
        (await showAlert('Notify learners', 'Send a push notification to learners?', [
          { text: 'Cancel', style: 'cancel' },
          { text: NOTIFY },
        ]));
      if (answer === NOTIFY) send(ActionCreators.leSendPushNotificationAttempt(leId, sessionId));
      const name = Accessors.LE.getName(le);
      if (!isTeaching || answer === NOTIFY)
        AnalyticsBridge.setGeneralAnalytics('open_le', 'le_id', leId, sessionId, name);
      send(ActionCreators.navToExperienceView(leId, sessionId, name));
    },
    [send],
  );
}
