import { getExtFromName, useDisplayUrl } from '../../platform/files/Utils';
import { viewDocument } from '../../platform/files/viewDocument';
import { BarButton } from '../bars/BarButton';
import { Icon } from '../Icon';
import { PageWithHeader } from '../layers/FullPage';
import { closeLayer, openLayer } from '../layers/layers';
import { lazyWithRetry } from '../lazyWithRetry';

const PdfPages = lazyWithRetry(() => import('./PdfPages.web').then((file) => file.PdfPages));

type PdfScreenProps = { url: string; name: string; onClose: () => void };

function PdfScreen({ url, name, onClose }: PdfScreenProps) {
  const displayUrl = useDisplayUrl(url);
  const download = () => void viewDocument(url, name);
  const closeAndDownload = () => {
    onClose();
    download();
  };
  return (
    <PageWithHeader
      title={name}
      onClose={onClose}
      right={
        <BarButton label="Download" onPress={download}>
          <Icon name="download" size={24} />
        </BarButton>
      }
    >
      {displayUrl && <PdfPages url={displayUrl} onFail={closeAndDownload} />}
    </PageWithHeader>
  );
}

/** Shows a PDF in the app. Other files are downloaded, so that the user can open them with another program. */
export async function showDocument(url: string, name: string) {
  if (getExtFromName(name).toLowerCase() !== 'pdf') return viewDocument(url, name);
  const close = () => closeLayer(id);
  const id = openLayer({
    placement: 'full',
    onClose: close,
    content: <PdfScreen url={url} name={name} onClose={close} />,
  });
}
