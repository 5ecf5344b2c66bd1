import { call, handleLeading, select } from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { KeyValue } from '../../storage/KeyValue';

/** Storage key. The value is "false" if the user has chosen "Don't show this message again". */
export const SHOW_JOURNAL_NOTICE_KEY = 'leShowJournalConfirmationDialog';

/** Tells the user that an answer was also saved as a journal entry. */
export const journalNoticeFlow =
  // When a lesson's time ends, several answers may become journal entries at once. Only one message is shown for them.
  handleLeading('BGTASK_JOURNAL_UPSERT_SUCCESS', function* ({ isFromAnswer }) {
    if (!isFromAnswer || !(yield* select(StoreSelectors.getUiLeShowJournalDialog))) return;
    const { showJournalNotice } = yield* call(() => import('./JournalNotice'));
    const isConfirmed = yield* call(showJournalNotice);
    if (isConfirmed && !(yield* select(StoreSelectors.getUiLeShowJournalDialog)))
      yield* call(() => KeyValue.setItem(SHOW_JOURNAL_NOTICE_KEY, 'false'));
  });
