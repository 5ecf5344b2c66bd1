const LARGEST = 12 * 1024 * 1024;

/** What the social networks take. */
export const ShareFileRules = {
  validFacebookShareFileSize: (size: number) => size < LARGEST,
  validFacebookShareFileType: (type: string) => type !== 'audio',
};
