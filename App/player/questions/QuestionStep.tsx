import { memo } from 'react';
import { RenderWhenNear } from '../../platform/page/RenderWhenNear';
import { Feedback } from '../Feedback';
import { StepCard, StepHead } from '../StepCard';
import { StepText } from '../StepText';
import type { StepProps } from '../stepProps';
import { OpenAnswer } from './OpenAnswer';
import { SampleAnswer } from './SampleAnswer';
import { questionHtml } from './toJournalEntry';

/** Approximate height of the answer form, which is reserved until the form is rendered. */
const ANSWER_FORM_HEIGHT = 236;

export const QuestionStep = memo((props: StepProps) => {
  const { step, isFacilitator, fontSize, links } = props;
  const number = step.StepNo || 1;
  const question = questionHtml(step);
  return (
    <StepCard
      stepNo={step.StepNo}
      spokenNo={number}
      color={props.color}
      fontSize={fontSize}
      hint={props.hint}
      hasButtonRow={!isFacilitator}
    >
      <StepHead number={number} fontSize={fontSize}>
        <StepText content={question} fontSize={fontSize} links={links} />
      </StepHead>
      {isFacilitator ? (
        <>
          <Feedback {...props} />
          <SampleAnswer step={step} fontSize={fontSize} links={links} />
        </>
      ) : props.isAnswerLazy ? (
        <RenderWhenNear height={ANSWER_FORM_HEIGHT}>
          <OpenAnswer {...props} question={question} />
        </RenderWhenNear>
      ) : (
        <OpenAnswer {...props} question={question} />
      )}
    </StepCard>
  );
});
