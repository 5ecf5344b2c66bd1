import type { ReactNode } from 'react';
import type { ScreenInsets } from './screenInsets';

const NO_INSETS: ScreenInsets = { top: 0, bottom: 0, keyboard: 0 };

/** All insets are 0, because the browser itself keeps the page clear of bars and the keyboard. */
export const useScreenInsets = () => NO_INSETS;
export const ScreenInsetsProvider = ({ children }: { children: ReactNode }) => children;
