import { readFileSync, writeFileSync } from 'node:fs';
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer';

const [WIDTH, HEIGHT] = [640, 480];
const WRITER = 'node_modules/zxing-wasm/dist/writer/zxing_writer.wasm';
const [BLACK, WHITE, GREY] = [16, 235, 128];

/** Writes a film of a QR code, in the one raw format that Chromium's stand-in for a camera plays. */
export async function writeQrFilm(file: string, text: string) {
  const wasmBinary = new Uint8Array(readFileSync(WRITER)).buffer;
  prepareZXingModule({ overrides: { wasmBinary } });
  const { symbol } = await writeBarcode(text, { format: 'QRCode' });

  const dot = Math.floor((HEIGHT * 0.7) / symbol.width);
  const before = (side: number) => Math.floor((side - dot * symbol.width) / 2);
  const frame = Buffer.alloc(WIDTH * HEIGHT * 1.5, GREY).fill(WHITE, 0, WIDTH * HEIGHT);
  symbol.data.forEach((value, at) => {
    if (value) return;
    const x = before(WIDTH) + dot * (at % symbol.width);
    const y = before(HEIGHT) + dot * Math.floor(at / symbol.width);
    for (let line = y; line < y + dot; line += 1)
      frame.fill(BLACK, line * WIDTH + x, line * WIDTH + x + dot);
  });
  const head = `YUV4MPEG2 W${WIDTH} H${HEIGHT} F10:1 Ip A1:1 C420jpeg\n`;
  writeFileSync(file, Buffer.concat([Buffer.from(head), Buffer.from('FRAME\n'), frame]));
}
