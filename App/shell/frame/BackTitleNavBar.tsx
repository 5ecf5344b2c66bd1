import { BackButton } from '../../widgets/bars/BarButton';
import { NavBar } from '../../widgets/bars/NavBar';
import { useRead } from '../store/hooks';
import { StoreSelectors } from '../store/StoreSelectors';

type Props = { title?: string };

/** A page without a title of its own bears the name of the lesson last opened. */
export function BackTitleNavBar({ title }: Props) {
  const lesson = useRead(StoreSelectors.getAppNavBarTitle);
  return <NavBar left={<BackButton />} title={title || lesson} />;
}
