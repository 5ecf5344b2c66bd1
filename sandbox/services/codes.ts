import { Document, HttpError, publicRoute } from '../calls.ts';
import { drawQrCode } from '../qrCode.ts';

export const codes = [
  publicRoute('GET /:text', async ({ params: { text = '' } }) => {
    const { image, error } = await drawQrCode(text);
    if (!image) throw new HttpError(400, { Message: error });
    return new Document('image/png', new Uint8Array(await image.arrayBuffer()));
  }),
];
