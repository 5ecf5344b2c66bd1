import { redraw } from '../../platform/page/redraw';
import { closeLayer, openLayer } from '../layers/layers';

/** A camera's picture is larger than any screen. */
const PREVIEW = { width: 1600, height: 1600 };

/** Lets the user turn and cut a picture: the address of the new one, which does not last, or nothing. */
export async function editImage(address: string): Promise<string | null> {
  const [{ ImageEditor }, first] = await Promise.all([
    import('./ImageEditor'),
    redraw(address, { within: PREVIEW }),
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
      content: (
        <ImageEditor address={address} first={first} within={PREVIEW} onEnd={end} onError={fail} />
      ),
    });
  });
}
