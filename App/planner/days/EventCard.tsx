import { type ReactNode, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Colors, Look } from '../../shell/theme';
import { Icon, type IconName } from '../../widgets/Icon';
import { Touch } from '../../widgets/Touch';
import { textStyles } from '../../widgets/textStyles';
import { type EventIconKey, PlanItemIcon } from './PlanItemIcon';

type Props = {
  icon: EventIconKey | undefined;
  title: string;
  time: string;
  /** Called when the title is pressed. */
  onPress?: () => void;
  /** Always visible, unlike `children`. */
  details?: ReactNode;
  /** Hidden until the user expands the card. */
  children?: ReactNode;
  accessibilityLabel?: string;
};

export function EventCard({
  icon,
  title,
  time,
  onPress,
  details,
  children,
  accessibilityLabel,
}: Props) {
  const [isExpanded, setExpanded] = useState(false);
  const head = (
    <>
      <PlanItemIcon icon={icon} size="small" />
      <View style={styles.texts}>
        <Text style={textStyles.title}>{title}</Text>
        {!!time && <Text style={textStyles.small}>{time}</Text>}
      </View>
    </>
  );
  return (
    <View style={styles.card} accessibilityLabel={accessibilityLabel}>
      <View style={styles.row}>
        {onPress ? (
          <Touch onPress={onPress} style={styles.head}>
            {head}
          </Touch>
        ) : (
          <View style={styles.head}>{head}</View>
        )}
        {children && (
          <Touch
            aria-label={`${isExpanded ? 'Less' : 'More'} about ${title}`}
            aria-expanded={isExpanded}
            onPress={() => setExpanded(!isExpanded)}
            style={styles.expandButton}
          >
            <Icon name={isExpanded ? 'chevron-up' : 'chevron-down'} color={Colors.textSecondary} />
          </Touch>
        )}
      </View>
      {details}
      {isExpanded && <View style={styles.more}>{children}</View>}
    </View>
  );
}

export const IconText = ({ icon, text }: { icon: IconName; text: string }) => (
  <View style={styles.fact}>
    <Icon name={icon} size={16} color={icon === 'map-pin' ? Look.errorColor : Look.iconColor} />
    <Text style={styles.factText}>{text}</Text>
  </View>
);

/** Aligns the details with the title: left padding of the head, width of the icon, and gap between icon and title. */
const INDENT = Look.space.l + 25 + Look.space.m;

const styles = StyleSheet.create({
  card: Look.card,
  row: { flexDirection: 'row', alignItems: 'center' },
  head: {
    flex: 1,
    minWidth: 0,
    minHeight: 64,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-start',
    gap: Look.space.m,
    paddingLeft: Look.space.l,
    paddingVertical: Look.space.m,
    borderRadius: Look.radius.card,
  },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  expandButton: { width: 52, alignSelf: 'stretch', borderRadius: Look.radius.card },
  more: {
    gap: Look.space.s,
    paddingLeft: INDENT,
    paddingRight: Look.space.l,
    paddingBottom: Look.space.l,
  },
  fact: { flexDirection: 'row', alignItems: 'center', gap: Look.space.s, flexShrink: 1 },
  factText: { ...textStyles.text, flexShrink: 1 },
});
