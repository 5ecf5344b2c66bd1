import { useWindowDimensions } from 'react-native';

/** A phone on its side in a browser, or a laptop at 200 %: whatever stands still shrinks first. */
export const useIsLow = () => useWindowDimensions().height < 500;
