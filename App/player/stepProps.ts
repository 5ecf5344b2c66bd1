import type { Step } from '../storage/records';
import type { LinkHandlers } from './useLinkHandlers';

export type StepProps = {
  step: Step;
  sessionId: number;
  leId: number;
  /** The educator's comment on the answer; null if there is none. */
  comment: string | null;
  /** 1: the educator liked the answer. 0: the learner should try again. null: not marked yet. */
  result: number | null;
  isFacilitator: boolean;
  isOnline: boolean;
  /** The colour of the step's phase. */
  color: string;
  fontSize: number;
  hint: string | null;
  /** The whole lesson has a timer, not only single questions. */
  isOverallLETimerExist: boolean;
  hasWirisPermission: boolean;
  featureTier: number | null;
  /** If true, the answer form is only rendered when the user scrolls near it. */
  isAnswerLazy: boolean;
  linkHandlers: LinkHandlers;
};
