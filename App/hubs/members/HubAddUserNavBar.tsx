import { ActionCreators } from '../../shell/store/ActionCreators';
import { useSend } from '../../shell/store/hooks';
import { BackButton, BarButton } from '../../widgets/bars/BarButton';
import { NavBar } from '../../widgets/bars/NavBar';
import { Icon } from '../../widgets/Icon';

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
