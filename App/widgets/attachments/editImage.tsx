import { redraw } from '../../platform/redraw';
import { closeLayer, openLayer } from '../layers';

/** Lets the user turn and cut a picture: the address of the new one, which does not last, or nothing. */
export async function editImage(address: string): Promise<string | null> {
  const [{ ImageEditor }, first] = await Promise.all([
    import('./ImageEditor'),
    redraw(address, {}),
  ]);
  return new Promise((resolve, reject) => {
    const end = (result: string | null) => {
      closeLayer(id);
      resolve(result);
    };
    const fail = (error: unknown) => {
      closeLayer(id);
      reject(error instanceof Error ? error : new Error(String(error)));
    };
    const id = openLayer({
      place: 'full',
      onClose: () => end(null),
      content: <ImageEditor address={address} first={first} onEnd={end} onError={fail} />,
    });
  });
}
