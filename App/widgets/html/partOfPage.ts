import type { DOMProps } from 'expo/dom';

/** For a web view that stands within a page of the app, and is as high as its content. */
export const partOfPage = {
  scrollEnabled: false,
  // Android's would take every movement from the page: nobody could touch it and scroll on.
  nestedScrollEnabled: false,
  // Otherwise it keeps its width when a tablet is turned.
  containerStyle: { width: '100%' },
} satisfies DOMProps;
