import { transformImage } from '../../platform/page/transformImage';
import { closeLayer, openLayer } from '../layers/layers';

/** Maximum size, in pixels, of the picture that the editor shows. Photos are larger than any screen. */
const MAX_PREVIEW_SIZE = { width: 1600, height: 1600 };

/** Lets the user rotate and crop a picture. Returns the URL of a temporary file, or null if the user cancels. */
export async function editImage(url: string): Promise<string | null> {
  const [{ ImageEditor }, initialPicture] = await Promise.all([
    import('./ImageEditor'),
    transformImage(url, { maxSize: MAX_PREVIEW_SIZE }),
  ]);
  return new Promise((resolve, reject) => {
    const closeWithResult = (result: string | null) => {
      closeLayer(id);
      resolve(result);
    };
    const closeWithError = (error: unknown) => {
      closeLayer(id);
      reject(error instanceof Error ? error : new Error(String(error)));
    };
    const id = openLayer({
      placement: 'full',
      onClose: () => closeWithResult(null),
      content: (
        <ImageEditor
          url={url}
          initialPicture={initialPicture}
          maxPreviewSize={MAX_PREVIEW_SIZE}
          onEnd={closeWithResult}
          onError={closeWithError}
        />
      ),
    });
  });
}
