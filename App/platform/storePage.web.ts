/** The browser's app comes from no store. */
export const hasStore = false;
export const openStorePage = async (_appStoreId: string): Promise<unknown> => undefined;
