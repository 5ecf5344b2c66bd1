import { MenuButton } from '../../widgets/BarButton';
import { NavBar } from '../../widgets/NavBar';

type Props = { title?: string };

export const DrawerTitleNavBar = ({ title }: Props) => (
  <NavBar left={<MenuButton />} title={title} />
);
