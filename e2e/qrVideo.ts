import { writeFileSync } from 'node:fs';
import { drawQrCode } from '../sandbox/qrCode';

const [WIDTH, HEIGHT] = [640, 480];
const [BLACK, WHITE, GREY] = [16, 235, 128];

/**
 * Writes a video of a QR code, for Chromium's simulated camera. Y4M is the only uncompressed format that this can play.
 */
export async function writeQrVideo(file: string, text: string) {
  const { symbol } = await drawQrCode(text);

  const dot = Math.floor((HEIGHT * 0.7) / symbol.width);
  const before = (side: number) => Math.floor((side - dot * symbol.width) / 2);
  const frame = Buffer.alloc(WIDTH * HEIGHT * 1.5, GREY).fill(WHITE, 0, WIDTH * HEIGHT);
  symbol.data.forEach((value, index) => {
    if (value) return;
    const x = before(WIDTH) + dot * (index % symbol.width);
    const y = before(HEIGHT) + dot * Math.floor(index / symbol.width);
    for (let line = y; line < y + dot; line += 1)
      frame.fill(BLACK, line * WIDTH + x, line * WIDTH + x + dot);
  });
  const head = `YUV4MPEG2 W${WIDTH} H${HEIGHT} F10:1 Ip A1:1 C420jpeg\n`;
  writeFileSync(file, Buffer.concat([Buffer.from(head), Buffer.from('FRAME\n'), frame]));
}
