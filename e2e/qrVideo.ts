import { writeFileSync } from 'node:fs';
import { drawQrCode } from '../sandbox/qrCode';

const [WIDTH, HEIGHT] = [640, 480];
const [BLACK, WHITE, GREY] = [16, 235, 128];

/** Writes a video of a QR code for Chromium's simulated camera, in the format Y4M. */
export async function writeQrVideo(file: string, text: string) {
  const { symbol } = await drawQrCode(text);

  const dotSize = Math.floor((HEIGHT * 0.7) / symbol.width);
  const marginOf = (side: number) => Math.floor((side - dotSize * symbol.width) / 2);
  const frame = Buffer.alloc(WIDTH * HEIGHT * 1.5, GREY).fill(WHITE, 0, WIDTH * HEIGHT);
  symbol.data.forEach((value, index) => {
    if (value) return;
    const x = marginOf(WIDTH) + dotSize * (index % symbol.width);
    const y = marginOf(HEIGHT) + dotSize * Math.floor(index / symbol.width);
    for (let row = y; row < y + dotSize; row += 1)
      frame.fill(BLACK, row * WIDTH + x, row * WIDTH + x + dotSize);
  });
  const header = `YUV4MPEG2 W${WIDTH} H${HEIGHT} F10:1 Ip A1:1 C420jpeg\n`;
  writeFileSync(file, Buffer.concat([Buffer.from(header), Buffer.from('FRAME\n'), frame]));
}
