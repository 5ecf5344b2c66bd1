import { ActionCreators } from '../store/ActionCreators';
import { useRead, useSend } from '../store/hooks';
import { StoreSelectors } from '../store/StoreSelectors';
import { BackButton, BarButton } from './BarButton';
import { NavBar } from './NavBar';

export function JournalNewNavBar() {
  const send = useSend();
  const isSaving = useRead(StoreSelectors.getUiJournalSaved);
  return (
    <NavBar
      left={<BackButton />}
      title="New Journal"
      right={
        <BarButton
          label="journalSaveLabel"
          disabled={isSaving}
          onPress={() => send(ActionCreators.uiJournalSetSaved(true))}
        >
          Save
        </BarButton>
      }
    />
  );
}
