// The browser's reader of codes comes with the app: otherwise it would be fetched from a foreign server.
import { prepareZXingModule } from 'barcode-detector';
import wasm from 'zxing-wasm/reader/zxing_reader.wasm';

prepareZXingModule({ overrides: { locateFile: () => wasm } });
