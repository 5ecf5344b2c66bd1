import type { Step } from '../storage/records';
import type { StepLinks } from './useStepLinks';

/** What every kind of step is drawn from. */
export type StepProps = {
  step: Step;
  sessionId: number;
  leId: number;
  /** The educator's words on the answer. */
  comment: string | null;
  /** 1 liked it, 0 asks for another try. */
  result: number | null;
  isFacilitator: boolean;
  isOnline: boolean;
  /** Of the phase. */
  color: string;
  fontSize: number;
  hint: string | null;
  /** The lesson as a whole runs against a timer. */
  isOverallLETimerExist: boolean;
  hasWirisPermission: boolean;
  featureTier: number | null;
  /** What is needed to answer comes when the reader comes near. */
  isFarDown: boolean;
  links: StepLinks;
};
