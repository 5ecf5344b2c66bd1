import { ListRow } from '../widgets/ListRow';
import { useRowActions } from '../widgets/SwipeRow';

type Props = {
  text: string;
  subtitle?: string;
  notificationCount?: number;
  accessibilityLabel?: string;
  onPress: () => void;
};

export const PlanDayRow = ({ text, subtitle, notificationCount, ...props }: Props) => (
  <ListRow {...useRowActions()} {...props} title={text} text={subtitle} count={notificationCount} />
);
