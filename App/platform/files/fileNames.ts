const TYPES: Record<string, string> = {
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  gif: 'image/gif',
  bmp: 'image/bmp',
  webp: 'image/webp',
  heic: 'image/heic',
  svg: 'image/svg+xml',
  mp3: 'audio/mpeg',
  m4a: 'audio/mp4',
  aac: 'audio/aac',
  wav: 'audio/wav',
  ogg: 'audio/ogg',
  oga: 'audio/ogg',
  weba: 'audio/webm',
  mp4: 'video/mp4',
  m4v: 'video/mp4',
  mov: 'video/quicktime',
  webm: 'video/webm',
  '3gp': 'video/3gpp',
  pdf: 'application/pdf',
  txt: 'text/plain',
  csv: 'text/csv',
  rtf: 'application/rtf',
  doc: 'application/msword',
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  xls: 'application/vnd.ms-excel',
  xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  ppt: 'application/vnd.ms-powerpoint',
  pptx: 'application/vnd.openxmlformats-officedocument.presentationml.presentation',
  ppsx: 'application/vnd.openxmlformats-officedocument.presentationml.slideshow',
  sldx: 'application/vnd.openxmlformats-officedocument.presentationml.slide',
  odt: 'application/vnd.oasis.opendocument.text',
  ods: 'application/vnd.oasis.opendocument.spreadsheet',
  odp: 'application/vnd.oasis.opendocument.presentation',
};
/** The documents that can be attached and opened. */
export const DOCUMENT_EXTENSIONS =
  'pdf txt rtf doc docx csv xls xlsx ppt pptx sldx ppsx odp ods odt'.split(' ');
export const NO_FILE = 'File does not exist';
const ANY_TYPE = 'application/octet-stream';
/** File systems allow 255 bytes; a letter may take four. */
const LONGEST_NAME = 60;

/** An address without its percent escapes; unchanged where they are none. */
export function unescaped(address: string) {
  try {
    return decodeURIComponent(address);
  } catch {
    return address;
  }
}

/** An address for which every device asks, if it is one: Android refuses an unescaped "[", "|" or "%". */
export function strictAddress(address: string) {
  try {
    const url = new URL(address);
    for (const part of ['pathname', 'search'] as const)
      url[part] = url[part].replace(/%(?![\da-f]{2})|[[\]{}|^`\\]/gi, encodeURIComponent);
    return url.href;
  } catch {
    return undefined;
  }
}

export const isRemote = (address: string) => /^https?:/i.test(address);

/** Of a path or address. */
export const lastSegment = (path: string) =>
  unescaped(isRemote(path) ? path.replace(/[?#].*$/s, '') : path).replace(/^.*\//s, '');

const SERVERS_ID = /^[\da-f]{8}-(?:[\da-f]{4}-){3}[\da-f]{12}[-_](?=.)/i;
/** As people know the file: servers put an id of their own before its name. */
export const getNameFromPath = (path: string) => lastSegment(path).replace(SERVERS_ID, '');

/** What follows the last full stop. */
export const getExtFromName = (name: string) => /\.([^./]+)$/.exec(name)?.[1] ?? '';

/** Nothing for an unusual one. */
export const knownType = (extension: string): string | undefined => TYPES[extension.toLowerCase()];
export const getMimeTypeFromExt = (extension: string) => knownType(extension) ?? ANY_TYPE;

export const getExtFromMimeType = (type: string) =>
  Object.keys(TYPES).find((extension) => TYPES[extension] === type.replace(/;.*$/s, ''));

/**
 * What a file may be called on this device, whoever named it: one segment, without a character that means something in
 * an address.
 */
export function safeName(name: string) {
  const letters = Array.from(name.replace(/^.*[\\/]/s, ''));
  const safe = letters
    .slice(-LONGEST_NAME)
    .join('')
    .replace(/[\p{Cc}%?#:*"<>|]/gu, '_');
  return safe.replace(/^\.+/, '') || 'file';
}

/** The app's own folder. What is in it is named by its path there, since the folder itself moves with an update. */
export const STORE = 'tiro-files';
/** Where in it the user's own files are. */
export const KEPT = 'kept/';
/** What can be fetched again. */
export const FETCHED = 'downloads/';
/** Where a file is as long as it is not whole. */
export const partOf = (path: string) => `${path}.part`;

/** Where in the app's folder an address leads, in whatever way it is written; nothing for a file outside. */
export const pathInStore = (address: string) => unescaped(address).split(`/${STORE}/`)[1];
