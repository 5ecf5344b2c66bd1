import { call, handleOneAtATime, select } from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { KeyValue } from '../../storage/KeyValue';

/** "false" once the user has had enough of it. */
export const SHOW_JOURNAL_NOTICE = 'leShowJournalConfirmationDialog';

/** Says that an answer has become a journal entry too, when it has. */
export const journalNoticeFlow =
  // As a lesson's time ends several answers may become entries at once: one notice will do.
  handleOneAtATime('BGTASK_JOURNAL_UPSERT_SUCCESS', function* ({ isFromAnswer }) {
    if (!isFromAnswer || !(yield* select(StoreSelectors.getUiLeShowJournalDialog))) return;
    const { showJournalNotice } = yield* call(() => import('./JournalNotice'));
    const isConfirmed = yield* call(showJournalNotice);
    if (isConfirmed && !(yield* select(StoreSelectors.getUiLeShowJournalDialog)))
      yield* call(() => KeyValue.setItem(SHOW_JOURNAL_NOTICE, 'false'));
  });
