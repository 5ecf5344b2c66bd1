const MAX_SHARED_BYTES = 12 * 1024 * 1024;

/** Which files the social networks accept. */
export const ShareFileRules = {
  validFacebookShareFileSize: (size: number) => size < MAX_SHARED_BYTES,
  validFacebookShareFileType: (type: string) => type !== 'audio',
};
