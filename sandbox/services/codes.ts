import { Document, open, Refusal } from '../calls.ts';
import { drawQrCode } from '../qrCode.ts';

export const codes = [
  open('GET /:text', async ({ params: { text = '' } }) => {
    const { image, error } = await drawQrCode(text);
    if (!image) throw new Refusal(400, { Message: error });
    return new Document('image/png', new Uint8Array(await image.arrayBuffer()));
  }),
];
