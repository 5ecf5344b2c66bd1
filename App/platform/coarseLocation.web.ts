export const requestCoarseLocation = async (_title: string, _message: string) => true;
