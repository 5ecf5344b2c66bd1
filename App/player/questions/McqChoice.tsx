import { memo } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { Images, Look } from '../../shell/theme';
import type { McqChoice as Choice } from '../../storage/records';
import { Icon } from '../../widgets/Icon';
import { TestId } from '../../widgets/TestId';
import { Touch } from '../../widgets/Touch';
import { StepText } from '../StepText';
import type { LinkHandlers } from '../useLinkHandlers';

type McqChoiceProps = {
  choice: Choice;
  isSelected: boolean;
  isMultiSelect: boolean;
  disabled: boolean;
  isFacilitator: boolean;
  showsSolution: boolean;
  fontSize: number;
  linkHandlers: LinkHandlers;
  onSelect: (id: number) => void;
};

const RIGHT_ANSWER = {
  backgroundColor: 'rgba(80, 155, 24, 0.3)',
  icon: 'check',
  color: Look.successColor,
  text: 'Right answer',
} as const;
const WRONG_ANSWER = {
  backgroundColor: 'rgba(224, 32, 32, 0.3)',
  icon: 'x',
  color: Look.errorColor,
  text: 'Wrong answer',
} as const;

function getSolutionLook({ choice, isSelected, showsSolution }: McqChoiceProps) {
  if (!showsSolution) return undefined;
  if (choice.IsCorrectAnswer) return RIGHT_ANSWER;
  return isSelected ? WRONG_ANSWER : undefined;
}

export const McqChoice = memo((props: McqChoiceProps) => {
  const { choice, isSelected, isMultiSelect, isFacilitator } = props;
  const solution = getSolutionLook(props);
  const backgroundColor = solution?.backgroundColor ?? (isSelected ? Look.tintBlue : undefined);
  const hasCheckbox = isSelected || (isMultiSelect && !isFacilitator);
  return (
    <Touch
      role={isMultiSelect ? 'checkbox' : 'radio'}
      aria-checked={isSelected}
      disabled={props.disabled}
      onPress={() => props.onSelect(choice.Id)}
      // By default, VoiceOver presses the middle of the choice. A picture or an equation there would open instead.
      onAccessibilityTap={props.disabled ? undefined : () => props.onSelect(choice.Id)}
      style={[styles.choice, { backgroundColor }]}
    >
      <View style={styles.text}>
        <StepText
          content={choice.Choice ?? ''}
          fontSize={props.fontSize}
          linkHandlers={props.linkHandlers}
        />
      </View>
      {solution && (
        // Without `collapsable={false}`, React Native removes this view on phones, and screen readers miss its name.
        <View role="img" aria-label={solution.text} collapsable={false}>
          <Icon name={solution.icon} size={18} color={solution.color} strokeWidth={2.5} />
        </View>
      )}
      <View testID="answerOption" style={styles.box}>
        <TestId name="answerOption" />
        {hasCheckbox && (
          <Image
            source={isSelected ? Images.mcq_checkbox_active : Images.mcq_checkbox_inactive}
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
    borderTopColor: Look.dividerColor,
    outlineOffset: -2,
  },
  text: { flex: 1, minWidth: 0 },
  box: { width: 24, height: 24 },
});
