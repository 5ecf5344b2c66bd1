/** The lesson that comes with the app and always stays on the device. */
export const TUTORIAL = { id: 522, title: 'Welcome to Tiro' };
