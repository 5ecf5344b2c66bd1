import * as ScreenOrientation from 'expo-screen-orientation';

/** Phones stay upright, tablets turn. */
export const lockPortrait = (locked: boolean) =>
  locked
    ? ScreenOrientation.lockAsync(ScreenOrientation.OrientationLock.PORTRAIT_UP)
    : ScreenOrientation.unlockAsync();

export const lockLandscape = () =>
  ScreenOrientation.lockAsync(ScreenOrientation.OrientationLock.LANDSCAPE);
