import { Icon } from '../../widgets/Icon';
import { ActionCreators } from '../store/ActionCreators';
import { useSend } from '../store/hooks';
import { BackButton, BarButton } from './BarButton';
import { NavBar } from './NavBar';

export function HubAddUserNavBar({ title }: { title?: string }) {
  const send = useSend();
  return (
    <NavBar
      left={<BackButton />}
      title={title}
      right={
        <BarButton label="Scan QR code" onPress={() => send(ActionCreators.navToHubsScanQrCode())}>
          <Icon name="scan-line" size={25} />
        </BarButton>
      }
    />
  );
}
