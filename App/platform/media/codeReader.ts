/** Only needed in a browser: phones can read QR codes themselves. */
export const prepareCodeReader = async () => {};
