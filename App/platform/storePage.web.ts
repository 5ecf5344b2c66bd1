export const hasAppStore = false;
export const openAppStorePage = async (_id: string, _toReview?: boolean): Promise<unknown> =>
  undefined;
