import { ActionCreators } from '../ActionCreators';
import { useRead, useSend } from '../hooks';
import { StoreSelectors } from '../StoreSelectors';
import { BackButton, NavBar } from './NavBar';

type Props = { title?: string };

/** Without a title of its own the page bears the name of the lesson last opened. */
export function BackTitleNavBar({ title }: Props) {
  const send = useSend();
  const lesson = useRead(StoreSelectors.getAppNavBarTitle);
  return (
    <NavBar
      left={<BackButton onPress={() => send(ActionCreators.navBack())} />}
      title={title || lesson}
    />
  );
}
