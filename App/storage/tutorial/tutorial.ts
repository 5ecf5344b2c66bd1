/** The tutorial, a lesson that comes with the app and can't be deleted from the device. */
export const TUTORIAL = { id: 522, title: 'Welcome to Tiro' };
