import { MenuButton } from './BarButton';
import { NavBar } from './NavBar';

type Props = { title?: string };

export const DrawerTitleNavBar = ({ title }: Props) => (
  <NavBar left={<MenuButton />} title={title} />
);
