import { useEffect, useEffectEvent, useState } from 'react';
import { useStore } from 'react-redux';
import { onHidden } from '../../platform/visibility';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import type { RootState } from '../../shell/store/RootReducer';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import type { EquationRecord } from '../../storage/records';
import type { Attachment } from '../../storage/submissions';
import { ToastHelper } from '../../widgets/ToastHelper';
import { answerOf } from './answerOf';

type AnswerSettings = {
  sessionId: number;
  questionId: number;
  leId: number;
  /** Whether answers are still taken; tells the learner when not. */
  isTaken: () => boolean;
  /** The lesson's own timer gives one notice for all answers. */
  isQuiet: boolean;
  /** A timer runs: whoever goes away hands in what is there. */
  submitsOnLeaving: boolean;
  /** The answer of somebody who has not answered. */
  blank?: string;
  /** How long after a change a draft is saved. */
  draftMs?: number;
};

/** After the last key. */
const TYPING_MS = 1000;
/** By then the answer is in its row. */
const COMPLETION_MS = 1500;

const MOST_NEW_FILES = 7;
const TOO_MANY = 'You can only upload maximum 7 new files at one time';

const NO_FILES: Attachment[] = [];
const NO_EQUATIONS: EquationRecord[] = [];

/**
 * One question's answer as its step holds it. What is typed belongs to the learner until it is in the store; whatever
 * else changes there meanwhile, marks, words of the educator or a late reply, leaves it alone.
 */
export function useAnswer({
  sessionId,
  questionId,
  leId,
  isTaken,
  isQuiet,
  submitsOnLeaving,
  blank = '',
  draftMs = TYPING_MS,
}: AnswerSettings) {
  const send = useSend();
  const store = useStore<RootState>();
  const [owner] = useState(() => StoreSelectors.getUserGroupExtId(store.getState()));
  const stored = useRead(answerOf, sessionId, questionId);
  // When another role takes over, the store is emptied before this page goes: it still has words to save.
  const [held, setHeld] = useState(stored);
  if (stored && stored !== held) setHeld(stored);
  const [typed, setTyped] = useState<string>();

  const current = () => {
    const state = store.getState();
    const isOwn = StoreSelectors.getUserGroupExtId(state) === owner;
    const entry = (isOwn && answerOf(state, sessionId, questionId)) || held;
    return { entry, createdBy: isOwn ? undefined : (owner ?? '') };
  };

  /** Puts the answer into the store and its row; answers what it has put there. */
  const save = (change: { LitstOfEquations?: EquationRecord[]; answeredDate?: string } = {}) => {
    const { entry, createdBy } = current();
    const equations = entry?.LitstOfEquations ?? NO_EQUATIONS;
    const { LitstOfEquations = equations } = change;
    const files = entry?.attachments ?? NO_FILES;
    const answer = typed ?? (entry?.answer || blank);
    const isChanged = typed !== undefined || LitstOfEquations !== equations;
    // Nothing at all is an edit only where something was handed in before.
    const isEdit = !!answer || files.length > 0 || LitstOfEquations.length > 0 || entry?.submitted;
    const draft = {
      sessionId,
      questionId,
      answer,
      files,
      LitstOfEquations,
      // An unchanged answer keeps its date: a newer one would hide what the educator said to it.
      // To the millisecond: by it the server tells the newer of two answers.
      answeredDate:
        change.answeredDate || (!isChanged && entry?.answeredDate) || new Date().toISOString(),
      edited: (isChanged && !!isEdit) || (entry?.edited ?? false),
    };
    setTyped(undefined);
    // What a guest wrote lives in the store, and is gone with it.
    if (createdBy !== '') send(ActionCreators.leSaveAnswer({ ...draft, createdBy }));
    return { draft, createdBy, entry, isOnItsWay: !!entry?.isOnItsWay && !isChanged };
  };

  /** Hands the answer in, but not twice when nothing has changed. False when it cannot be sent like this. */
  const submit = (answeredDate?: string) => {
    const { draft, createdBy, entry, isOnItsWay } = save({ answeredDate });
    if (draft.files.filter(({ id }) => !id).length > MOST_NEW_FILES) {
      ToastHelper.showError('Error', TOO_MANY);
      return false;
    }
    if (isOnItsWay || (entry?.submitted && !draft.edited) || createdBy === '') return true;
    send(
      ActionCreators.bgAnswerUpsertAttempt({
        ...draft,
        leId,
        files2: entry?.attachmentsEducator ?? NO_FILES,
        edited: false,
        startTime: null,
        endTime: null,
        hideNotification: isQuiet,
        createdBy,
      }),
    );
    setTimeout(
      () => send(ActionCreators.leUpdateAnswerCompletion(sessionId, questionId)),
      COMPLETION_MS,
    );
    return true;
  };

  const saveTyped = () => {
    if (typed !== undefined && isTaken()) save();
  };
  const saveInTime = useEffectEvent(saveTyped);
  useEffect(() => {
    if (typed === undefined) return;
    const timer = setTimeout(() => saveInTime(), draftMs);
    return () => clearTimeout(timer);
  }, [typed, draftMs]);
  useEffect(() => onHidden(() => saveInTime()), []);

  const isOnItsWay = typed === undefined && !!held?.isOnItsWay;
  const leave = useEffectEvent(() => {
    if (submitsOnLeaving && (typed !== undefined || held?.edited) && isTaken()) submit();
    else saveTyped();
  });
  useEffect(() => () => leave(), []);

  return {
    text: typed ?? (held?.answer || blank),
    entry: held,
    files: held?.attachments ?? NO_FILES,
    equations: held?.LitstOfEquations ?? NO_EQUATIONS,
    isSubmitted: !!held?.submitted,
    /** Not handed in as it stands here. */
    isEdited: typed !== undefined || !!held?.edited,
    isOnItsWay,
    /** Blanks alone are no answer. */
    type: (text: string) => setTyped(text.trim() ? text : ''),
    save,
    saveTyped,
    submit,
  };
}
