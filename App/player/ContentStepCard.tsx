import { memo } from 'react';
import { StepCard, StepHead } from './StepCard';
import { StepText } from './StepText';
import type { StepProps } from './stepProps';

type ContentStepCardProps = Pick<
  StepProps,
  'step' | 'color' | 'hint' | 'fontSize' | 'linkHandlers'
>;

export const ContentStepCard = memo(
  ({ step, color, hint, fontSize, linkHandlers }: ContentStepCardProps) => (
    <StepCard stepNo={step.StepNo} color={color} hint={hint} fontSize={fontSize}>
      <StepHead number={step.StepNo ?? 0} fontSize={fontSize}>
        <StepText content={step.Content ?? ''} fontSize={fontSize} linkHandlers={linkHandlers} />
      </StepHead>
    </StepCard>
  ),
);
