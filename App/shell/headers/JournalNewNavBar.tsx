import { ActionCreators } from '../ActionCreators';
import { useSend } from '../hooks';
import { BackButton, BarButton } from './BarButton';
import { NavBar } from './NavBar';

export function JournalNewNavBar() {
  const send = useSend();
  return (
    <NavBar
      left={<BackButton />}
      title="New Journal"
      right={
        <BarButton
          label="journalSaveLabel"
          onPress={() => send(ActionCreators.uiJournalSetSaved(true))}
        >
          Save
        </BarButton>
      }
    />
  );
}
