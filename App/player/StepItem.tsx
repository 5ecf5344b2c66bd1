import { memo } from 'react';
import { ConferenceStep } from './ConferenceStep';
import { ContentStepCard } from './ContentStepCard';
import { McqStep } from './questions/McqStep';
import { QuestionStep } from './questions/QuestionStep';
import type { StepProps } from './stepProps';

const CONFERENCE = 4;

export const StepItem = memo((props: StepProps) => {
  const { Type, IsQuestion, MCQId } = props.step;
  if (Type === CONFERENCE) return <ConferenceStep {...props} />;
  if (IsQuestion) return (MCQId ?? -1) >= 0 ? <McqStep {...props} /> : <QuestionStep {...props} />;
  return <ContentStepCard {...props} />;
});
