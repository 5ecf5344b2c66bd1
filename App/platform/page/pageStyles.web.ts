export const growingField: object = { fieldSizing: 'content' };
export const longColumn: object = { display: 'block' };
export const oneOfMany: object = {
  contentVisibility: 'auto',
  // Assumed height until the item was rendered for the first time.
  containIntrinsicHeight: 'auto 300px',
  // Keeps the item's shadow from being clipped.
  overflowClipMargin: 12,
};
export const evenLines: object = { textWrap: 'balance' };
