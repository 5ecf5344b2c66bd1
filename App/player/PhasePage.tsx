import { StyleSheet, Text, View } from 'react-native';
import { useRead } from '../shell/hooks';
import { StoreSelectors } from '../shell/StoreSelectors';
import { Accessors } from '../storage/Accessors';
import type { EquationRecord, PhaseEntity } from '../storage/records';
import { HtmlContent } from '../widgets/html/HtmlContent';
import { textStyles } from '../widgets/textStyles';

/** What an educator said to one question's answer. */
export type QuestionComment = {
  qId: number;
  comment?: string;
  /** 1 liked it, 0 asks for another try. */
  result?: number;
  isSystemComment?: boolean;
};

/** Where links and equations inside a step lead. */
export type StepLinks = {
  onWirisView: (equation: EquationRecord) => void;
  viewModalWiki: (title: string, url: string) => void;
  toForumTopic: (topicId: number) => void;
  toMessage: () => void;
};

export type PhasePageProps = StepLinks & {
  leId: number;
  sessionId: number;
  pointId: number;
  phase: PhaseEntity;
  /** By question: the `Id` of its step. */
  comments: Record<string, QuestionComment>;
  phaseIndex: { index: number; phasesLength: number };
  hasWirisPermission: boolean;
  featureTier?: number | null;
};

/** One phase: its steps, one below the other. */
export function PhasePage({ phase }: PhasePageProps) {
  const steps = useRead(StoreSelectors.getLeSteps, phase.Steps ?? []);
  return (
    <View style={styles.page}>
      <Text style={textStyles.name}>{Accessors.Phase.getName(phase)}</Text>
      {steps.map((step) => (
        <HtmlContent key={step.Id} content={step.Content ?? ''} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({ page: { padding: 16, gap: 12 } });
