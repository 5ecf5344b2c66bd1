import { Accessors } from '../../storage/Accessors';
import { ActionCreators } from '../store/ActionCreators';
import { useRead, useSend } from '../store/hooks';
import { StoreSelectors } from '../store/StoreSelectors';
import { askToLogin } from './askToLogin';
import { BackButton, BarButton } from './BarButton';
import { NavBar } from './NavBar';

export function JournalViewNavBar({ extId }: { extId: string }) {
  const send = useSend();
  const isGuest = useRead(StoreSelectors.getAuthGuestStatus);
  const journal = useRead(StoreSelectors.getJournalByExtId, extId);
  const edit = () => {
    const title = journal ? Accessors.Journal.getTitle(journal) : 'New Journal Item';
    send(ActionCreators.navToJournalNew(title, journal));
  };
  return (
    <NavBar
      left={<BackButton />}
      right={
        <BarButton label="journalEditLabel" onPress={isGuest ? askToLogin : edit}>
          Edit
        </BarButton>
      }
    />
  );
}
