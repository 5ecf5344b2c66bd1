import { BackButton } from '../../widgets/bars/BarButton';
import { NavBar } from '../../widgets/bars/NavBar';
import { useRead } from '../store/hooks';
import { StoreSelectors } from '../store/StoreSelectors';

type Props = { title?: string };

/** Without a `title`, the header shows the name of the lesson that was opened last. */
export function BackTitleNavBar({ title }: Props) {
  const lessonTitle = useRead(StoreSelectors.getAppNavBarTitle);
  return <NavBar left={<BackButton />} title={title || lessonTitle} />;
}
