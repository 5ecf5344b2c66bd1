import { StyleSheet, Text, View } from 'react-native';
import { Colors, Fonts, Look } from '../../shell/theme';
import { Touch } from '../../widgets/Touch';

type ChipsProps<Option extends string> = {
  options: readonly Option[];
  selected: Option | null;
  onSelect: (option: Option) => void;
  label?: string;
};

export function Chips<Option extends string>({
  options,
  selected,
  onSelect,
  label,
}: ChipsProps<Option>) {
  return (
    <View style={styles.row} role="radiogroup" aria-label={label}>
      {options.map((option) => {
        const isChosen = option === selected;
        return (
          <Touch key={option} role="radio" aria-checked={isChosen} onPress={() => onSelect(option)}>
            {({ isPressed, isHovered }) => (
              <View
                style={[
                  styles.chip,
                  (isPressed || isHovered) && styles.active,
                  isChosen && styles.chosen,
                ]}
              >
                <Text style={[styles.text, isChosen && styles.chosenText]}>{option}</Text>
              </View>
            )}
          </Touch>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', columnGap: Look.space.s },
  chip: {
    minHeight: 32,
    justifyContent: 'center',
    paddingHorizontal: 14,
    paddingVertical: Look.space.xs,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: '#D5DAE1',
    backgroundColor: Colors.white,
  },
  active: { backgroundColor: Look.insetBackground },
  chosen: { backgroundColor: Colors.forumThemeBlue, borderColor: Colors.forumThemeBlue },
  text: {
    fontSize: Fonts.size.small,
    lineHeight: 18,
    fontWeight: '600',
    color: Colors.textSecondary,
  },
  chosenText: { color: Colors.white },
});
