import type { RefObject } from 'react';

/** On phones the screen reader is led by `accessibilityViewIsModal` alone. */
export function useMenuFocus(_menu: RefObject<unknown>, _open: boolean, _close: () => void) {}
