/** The address of this device for push messages; empty when it has none. */
export const getNotifyToken = async (): Promise<string> => '';
