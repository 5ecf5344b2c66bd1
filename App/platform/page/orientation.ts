import * as ScreenOrientation from 'expo-screen-orientation';

/** Locks the screen to portrait, or lets it rotate if `locked` is false. The app locks phones, but not tablets. */
export const lockPortrait = (locked: boolean) =>
  locked
    ? ScreenOrientation.lockAsync(ScreenOrientation.OrientationLock.PORTRAIT_UP)
    : ScreenOrientation.unlockAsync();

export const lockLandscape = () =>
  ScreenOrientation.lockAsync(ScreenOrientation.OrientationLock.LANDSCAPE);
