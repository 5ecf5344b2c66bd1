import { memo } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { Images, Look } from '../../shell/theme';
import type { McqChoice as Choice } from '../../storage/records';
import { Icon } from '../../widgets/Icon';
import { TestId } from '../../widgets/TestId';
import { Touch } from '../../widgets/Touch';
import { StepText } from '../StepText';
import type { StepLinks } from '../useStepLinks';

type McqChoiceProps = {
  choice: Choice;
  isPicked: boolean;
  isMultiSelect: boolean;
  disabled: boolean;
  isFacilitator: boolean;
  showsSolution: boolean;
  fontSize: number;
  links: StepLinks;
  onPick: (id: number) => void;
};

const RIGHT = {
  backgroundColor: 'rgba(80, 155, 24, 0.3)',
  icon: 'check',
  color: Look.good,
  text: 'Right answer',
} as const;
const WRONG = {
  backgroundColor: 'rgba(224, 32, 32, 0.3)',
  icon: 'x',
  color: Look.alert,
  text: 'Wrong answer',
} as const;

function solutionOf({ choice, isPicked, showsSolution }: McqChoiceProps) {
  if (!showsSolution) return undefined;
  if (choice.IsCorrectAnswer) return RIGHT;
  return isPicked ? WRONG : undefined;
}

export const McqChoice = memo((props: McqChoiceProps) => {
  const { choice, isPicked, isMultiSelect, isFacilitator } = props;
  const mark = solutionOf(props);
  const backgroundColor = mark?.backgroundColor ?? (isPicked ? Look.tintBlue : undefined);
  const hasBox = isPicked || (isMultiSelect && !isFacilitator);
  return (
    <Touch
      role={isMultiSelect ? 'checkbox' : 'radio'}
      aria-checked={isPicked}
      disabled={props.disabled}
      onPress={() => props.onPick(choice.Id)}
      style={[styles.choice, { backgroundColor }]}
    >
      <View style={styles.text}>
        <StepText content={choice.Choice ?? ''} fontSize={props.fontSize} links={props.links} />
      </View>
      {mark && (
        <View role="img" aria-label={mark.text}>
          <Icon name={mark.icon} size={18} color={mark.color} strokeWidth={2.5} />
        </View>
      )}
      <View testID="answerOption" style={styles.box}>
        <TestId name="answerOption" />
        {hasBox && (
          <Image
            source={isPicked ? Images.mcq_checkbox_active : Images.mcq_checkbox_inactive}
            alt=""
            style={styles.box}
          />
        )}
      </View>
    </Touch>
  );
});

const styles = StyleSheet.create({
  choice: {
    minHeight: 50,
    flexDirection: 'row',
    justifyContent: 'space-between',
    gap: Look.space.m,
    paddingHorizontal: Look.space.m,
    paddingVertical: Look.space.s,
    borderTopWidth: 1,
    borderTopColor: Look.line,
    outlineOffset: -2,
  },
  text: { flex: 1, minWidth: 0 },
  box: { width: 24, height: 24 },
});
