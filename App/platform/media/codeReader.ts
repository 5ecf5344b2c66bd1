/** Does nothing on phones, because they can read QR codes themselves. For browsers, see codeReader.web.ts. */
export const prepareCodeReader = async () => {};
