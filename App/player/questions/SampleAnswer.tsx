import { StyleSheet, View } from 'react-native';
import { Colors, Look } from '../../shell/theme';
import { StepText } from '../StepText';
import type { StepProps } from '../stepProps';

const NO_SAMPLE = 'No Sample Answer';

type SampleAnswerProps = Pick<StepProps, 'step' | 'fontSize' | 'linkHandlers'>;

export const SampleAnswer = ({ step, fontSize, linkHandlers }: SampleAnswerProps) => (
  <View style={styles.sample}>
    <StepText
      content={step.Answer || NO_SAMPLE}
      fontSize={fontSize}
      color={Colors.blue}
      linkHandlers={linkHandlers}
    />
  </View>
);

const styles = StyleSheet.create({
  // Blue text can't be read on every phase's colour, so it gets a background of its own.
  sample: {
    marginTop: 10,
    paddingHorizontal: 10,
    paddingVertical: Look.space.s,
    borderRadius: Look.radius.step,
    backgroundColor: 'rgba(255,255,255,0.85)',
  },
});
