import { Dimensions } from 'react-native';
import { isBrowser, isIos } from '../../platform/device';
import { Look } from './Look';

const byPlatform = <Value>(ios: Value, android: Value, browser: Value) => {
  if (isBrowser) return browser;
  return isIos ? ios : android;
};

export const Metrics = {
  marginHorizontal: 16,
  marginVertical: 16,
  paddingHorizontal: 8,
  paddingVertical: 8,
  basePadding: 16,
  baseMargin: 10,
  doubleBaseMargin: 20,
  smallMargin: 8,
  formMargin: 12,
  section: 25,
  buttonRadius: 3,
  maxWidthForHighRes: 600,
  icons: { tiny: 15, small: 20, medium: 30, large: 45, xl: 60 },
  /** Includes a status bar of the usual height. `useNavBarHeight` uses the actual height on the device. */
  navBarHeight: byPlatform(70, 85, Look.browserHeaderHeight),
  statusBarHeight: byPlatform(20, 24, 0),
  navBarOffset: byPlatform(0, 4, 0),
  /** Components should call `useWindowDimensions` instead, because it renders them again when the window is resized. */
  get screenWidth() {
    return Dimensions.get('window').width;
  },
  get screenHeight() {
    return Dimensions.get('window').height;
  },
};
