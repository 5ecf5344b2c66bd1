export const autoHeightField: object = { fieldSizing: 'content' };
export const growingItemsColumn: object = { display: 'block' };
export const notRenderedOffScreen: object = {
  contentVisibility: 'auto',
  // Estimated height, used until the item is rendered for the first time.
  containIntrinsicHeight: 'auto 300px',
  // Keeps the item's shadow from being clipped.
  overflowClipMargin: 12,
};
export const balancedLines: object = { textWrap: 'balance' };
