import { useShownAddress } from '../../platform/Utils';
import { DarkPage } from '../DarkPage';
import { closeLayer, openLayer } from '../layers';
import { loadedLater } from '../loadedLater';
import { PageSpinner } from '../Spinner';
import { ToastHelper } from '../ToastHelper';

const Film = loadedLater(() => import('./Film').then((file) => file.Film));

type PlayerProps = { address: string; name: string; onClose: () => void; onFail: () => void };

function Player({ address, name, onClose, onFail }: PlayerProps) {
  const shown = useShownAddress(address);
  return (
    <DarkPage name={name} color="#000" onClose={onClose}>
      {shown ? <Film address={shown} onFail={onFail} /> : <PageSpinner />}
    </DarkPage>
  );
}

function play(address: string, name: string, refusal: string) {
  const close = () => closeLayer(id);
  const fail = () => {
    close();
    ToastHelper.showError(`${name} not found`, refusal);
  };
  const id = openLayer({
    place: 'full',
    onClose: close,
    content: <Player address={address} name={name} onClose={close} onFail={fail} />,
  });
}

/** Plays a file of this device or a stream over the whole window. */
export const MediaPlayer = {
  playVideo: (address: string) => play(address, 'Video', 'Unable to play video'),
  playAudio: (address: string) => play(address, 'Audio', 'Unable to play audio'),
};
