import { ActionCreators } from '../ActionCreators';
import { useSend } from '../hooks';
import { MenuButton, NavBar } from './NavBar';

type Props = { title?: string };

export function DrawerTitleNavBar({ title }: Props) {
  const send = useSend();
  return (
    <NavBar
      left={<MenuButton onPress={() => send(ActionCreators.navToggleDrawer())} />}
      title={title}
    />
  );
}
