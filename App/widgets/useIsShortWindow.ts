import { useWindowDimensions } from 'react-native';

/**
 * Whether the window is less than 500 points high, e.g. on a phone in landscape, or a laptop at 200 % zoom. Parts that
 * don't scroll should then take less space.
 */
export const useIsShortWindow = () => useWindowDimensions().height < 500;
