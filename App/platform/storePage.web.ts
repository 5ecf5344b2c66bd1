export const hasStore = false;
export const openStorePage = async (_id: string, _toReview?: boolean): Promise<unknown> =>
  undefined;
