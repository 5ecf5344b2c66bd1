import { getExtFromName, useDisplayUrl } from '../../platform/files/Utils';
import { viewDocument } from '../../platform/files/viewDocument';
import { BarButton } from '../bars/BarButton';
import { Icon } from '../Icon';
import { HeadedPage } from '../layers/FullPage';
import { closeLayer, openLayer } from '../layers/layers';
import { lazyWithRetry } from '../lazyWithRetry';

const PdfPages = lazyWithRetry(() => import('./PdfPages.web').then((file) => file.PdfPages));

type PdfPageProps = { address: string; name: string; onClose: () => void };

function PdfPage({ address, name, onClose }: PdfPageProps) {
  const displayUrl = useDisplayUrl(address);
  const download = () => void viewDocument(address, name);
  const closeAndDownload = () => {
    onClose();
    download();
  };
  return (
    <HeadedPage
      title={name}
      onClose={onClose}
      right={
        <BarButton label="Download" onPress={download}>
          <Icon name="download" size={24} />
        </BarButton>
      }
    >
      {displayUrl && <PdfPages address={displayUrl} onFail={closeAndDownload} />}
    </HeadedPage>
  );
}

/** Shows a PDF in the app. Other files are downloaded, so that the user can open them with another program. */
export async function showDocument(address: string, name: string) {
  if (getExtFromName(name).toLowerCase() !== 'pdf') return viewDocument(address, name);
  const close = () => closeLayer(id);
  const id = openLayer({
    placement: 'full',
    onClose: close,
    content: <PdfPage address={address} name={name} onClose={close} />,
  });
}
