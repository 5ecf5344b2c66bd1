const LARGEST = 12 * 1024 * 1024;

/** Which files the social networks accept. */
export const ShareFileRules = {
  validFacebookShareFileSize: (size: number) => size < LARGEST,
  validFacebookShareFileType: (type: string) => type !== 'audio',
};
