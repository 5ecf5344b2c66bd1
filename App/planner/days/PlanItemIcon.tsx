import { StyleSheet, View } from 'react-native';
import { Colors } from '../../shell/theme';
import { Icon, type IconName } from '../../widgets/Icon';
import { Touch } from '../../widgets/Touch';

export const EVENT_ICONS = {
  activity: { iconName: 'accessibility', color: '#7CB82F' },
  'learning-exp': { iconName: 'book-open', color: '#00AEB3' },
  lodging: { iconName: 'building-2', color: '#EDB220' },
  car: { iconName: 'car', color: '#E68523' },
  plane: { iconName: 'plane', color: '#00A0DC' },
  cutlery: { iconName: 'utensils', color: '#028089' },
  others: { iconName: 'signpost', color: '#6F3389' },
  lmsTimetable: { iconName: 'calendar', color: '#1673b9' },
} satisfies Record<string, { iconName: IconName; color: string }>;

export type EventIconKey = keyof typeof EVENT_ICONS;

type Props = {
  icon: EventIconKey | undefined;
  /** 'small': an icon beside a text. Otherwise, a radio button that selects the kind of event. */
  size?: 'small';
  name?: string;
  selected?: boolean;
  onPress?: () => void;
};

export function PlanItemIcon({ icon, size, name, selected = false, onPress }: Props) {
  if (!icon) return null;
  const { iconName, color } = EVENT_ICONS[icon];
  if (size === 'small') {
    return (
      <View style={[styles.small, { backgroundColor: color }]}>
        <Icon name={iconName} size={15} color={Colors.white} strokeWidth={2} />
      </View>
    );
  }
  return (
    <Touch
      role="radio"
      aria-label={name}
      aria-checked={selected}
      onPress={onPress}
      style={[styles.choice, { borderColor: color, backgroundColor: selected ? color : 'white' }]}
    >
      <Icon name={iconName} size={25} color={selected ? Colors.white : color} />
    </Touch>
  );
}

const styles = StyleSheet.create({
  small: {
    width: 25,
    height: 25,
    borderRadius: 13,
    alignItems: 'center',
    justifyContent: 'center',
  },
  choice: { width: 60, height: 60, borderRadius: 30, borderWidth: 1 },
});
