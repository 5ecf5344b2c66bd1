import { drawQrCode } from '../qrCode.ts';
import { FileReply, HttpError, publicRoute } from '../routes.ts';

export const codes = [
  publicRoute('GET /:text', async ({ params: { text = '' } }) => {
    const { image, error } = await drawQrCode(text);
    if (!image) throw new HttpError(400, { Message: error });
    return new FileReply('image/png', new Uint8Array(await image.arrayBuffer()));
  }),
];
