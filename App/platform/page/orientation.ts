import * as ScreenOrientation from 'expo-screen-orientation';

/** The app locks phones to portrait, but lets tablets rotate. */
export const lockPortrait = (locked: boolean) =>
  locked
    ? ScreenOrientation.lockAsync(ScreenOrientation.OrientationLock.PORTRAIT_UP)
    : ScreenOrientation.unlockAsync();

export const lockLandscape = () =>
  ScreenOrientation.lockAsync(ScreenOrientation.OrientationLock.LANDSCAPE);
