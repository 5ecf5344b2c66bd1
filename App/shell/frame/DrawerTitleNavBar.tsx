import { MenuButton } from '../../widgets/bars/BarButton';
import { NavBar } from '../../widgets/bars/NavBar';

type Props = { title?: string };

export const DrawerTitleNavBar = ({ title }: Props) => (
  <NavBar left={<MenuButton />} title={title} />
);
