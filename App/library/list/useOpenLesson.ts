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
      // Who teaches a lesson in one session may learn in another.
      const le = shown.current.find(
        (entry) => Accessors.LE.getId(entry) === leId && (entry.SessionId ?? 0) === sessionId,
      );
      if (!le) return;
      const isTeaching =
        (Accessors.LE.isOwner(le) && sessionId !== 0) || Accessors.LE.isFacilitator(le);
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
