export const spacePresses = (_role: string | undefined): object => ({});
