export const mayUseCoarseLocation = async (_title: string, _message: string) => true;
