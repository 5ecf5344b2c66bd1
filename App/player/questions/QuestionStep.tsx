import { RenderWhenNear } from '../../platform/page/RenderWhenNear';
import { Feedback } from '../Feedback';
import { StepCard, StepHead } from '../StepCard';
import { StepText } from '../StepText';
import type { StepProps } from '../stepProps';
import { SampleAnswer } from './SampleAnswer';
import { TextAnswer } from './TextAnswer';
import { getQuestionHtml } from './toJournalEntry';

/** Approximate height of the answer form, which is reserved until the form is rendered. */
const ANSWER_FORM_HEIGHT = 236;

export function QuestionStep(props: StepProps) {
  const { step, isFacilitator, fontSize, linkHandlers } = props;
  const number = step.StepNo || 1;
  const question = getQuestionHtml(step);
  return (
    <StepCard
      stepNo={step.StepNo}
      screenReaderNumber={number}
      color={props.color}
      fontSize={fontSize}
      hint={props.hint}
      hasButtonRow={!isFacilitator}
    >
      <StepHead number={number} fontSize={fontSize}>
        <StepText content={question} fontSize={fontSize} linkHandlers={linkHandlers} />
      </StepHead>
      {isFacilitator ? (
        <>
          <Feedback {...props} />
          <SampleAnswer step={step} fontSize={fontSize} linkHandlers={linkHandlers} />
        </>
      ) : props.isAnswerLazy ? (
        <RenderWhenNear height={ANSWER_FORM_HEIGHT}>
          <TextAnswer {...props} question={question} />
        </RenderWhenNear>
      ) : (
        <TextAnswer {...props} question={question} />
      )}
    </StepCard>
  );
}
