const MAX_SHARED_BYTES = 12 * 1024 * 1024;

/** The size and type of the files that users can share on social networks. */
export const ShareFileRules = {
  validFacebookShareFileSize: (size: number) => size < MAX_SHARED_BYTES,
  validFacebookShareFileType: (type: string) => type !== 'audio',
};
