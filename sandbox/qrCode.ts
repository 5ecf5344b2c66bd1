import { readFileSync } from 'node:fs';
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer';

const WRITER_WASM_PATH = 'node_modules/zxing-wasm/dist/writer/zxing_writer.wasm';

export function drawQrCode(text: string) {
  const wasmBinary = new Uint8Array(readFileSync(WRITER_WASM_PATH)).buffer;
  prepareZXingModule({ overrides: { wasmBinary } });
  return writeBarcode(text, { format: 'QRCode', scale: 8 });
}
