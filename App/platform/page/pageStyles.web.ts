export const growingField: object = { fieldSizing: 'content' };
export const longColumn: object = { display: 'block' };
export const oneOfMany: object = {
  contentVisibility: 'auto',
  // So high until it was seen once.
  containIntrinsicHeight: 'auto 300px',
  // For its shadow.
  overflowClipMargin: 12,
};
export const evenLines: object = { textWrap: 'balance' };
