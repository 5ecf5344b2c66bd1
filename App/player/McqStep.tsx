import { ContentStepCard } from './ContentStepCard';
import type { StepProps } from './StepItem';

export const McqStep = (props: StepProps) => <ContentStepCard {...props} />;
