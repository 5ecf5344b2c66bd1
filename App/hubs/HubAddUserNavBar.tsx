import { ActionCreators } from '../shell/store/ActionCreators';
import { useSend } from '../shell/store/hooks';
import { BackButton, BarButton } from '../widgets/BarButton';
import { Icon } from '../widgets/Icon';
import { NavBar } from '../widgets/NavBar';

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
