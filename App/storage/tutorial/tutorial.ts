/** The lesson that comes with the app. It can't be deleted from the device. */
export const TUTORIAL = { id: 522, title: 'Welcome to Tiro' };
