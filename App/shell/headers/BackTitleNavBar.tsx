import { useRead } from '../store/hooks';
import { StoreSelectors } from '../store/StoreSelectors';
import { BackButton } from './BarButton';
import { NavBar } from './NavBar';

type Props = { title?: string };

/** A page without a title of its own bears the name of the lesson last opened. */
export function BackTitleNavBar({ title }: Props) {
  const lesson = useRead(StoreSelectors.getAppNavBarTitle);
  return <NavBar left={<BackButton />} title={title || lesson} />;
}
