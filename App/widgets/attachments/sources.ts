// Where attachments come from. Each of these answers a file that is already in the app's own store, or nothing when the
// user turned back or it could not be had; then the user has been told why.
import { isAndroid } from '../../platform/device';
import { DOCUMENT_EXTENSIONS } from '../../platform/files/fileNames';
import { type FileKind, pickFile } from '../../platform/files/pickFile';
import { deleteFile, getExtFromName, type KeptFile, keepFile } from '../../platform/files/Utils';
import { EventLog } from '../../shell/store/EventLog';
import { ToastHelper } from '../../shell/store/ToastHelper';
import type { AttachmentFile } from '../../storage/submissions';
import { showChoices } from '../layers/showChoices';
import { editImage } from './editImage';
import { openCamera } from './openCamera';
import { resizeImage } from './resizeImage';
import { stampedName } from './stampedName';

/** Goes as it is into an attachment's `file`. */
export type PickedFile = Required<Omit<AttachmentFile, 'isTooLarge'>> & { type: FileKind };

const MEDIA_EXTENSIONS = 'png jpg jpeg mp3 mpeg mp4 mov wmv au wav wma aac m4a'.split(' ');
const ACCEPTED = [...MEDIA_EXTENSIONS, ...DOCUMENT_EXTENSIONS];

const stemOf = (name: string) => name.replace(/\.[^.]*$/, '').replace(/\s/g, '_');

async function told<Answer>(work: () => Promise<Answer>) {
  try {
    return await work();
  } catch (error) {
    ToastHelper.showError('Error!', EventLog.stringError(error).message);
    return null;
  }
}

/** What the services take; anything else is removed again. */
function accepted({ uri, name, size }: KeptFile, type: FileKind): PickedFile | null {
  const extension = getExtFromName(name).toLowerCase();
  if (ACCEPTED.includes(extension)) {
    const stem = type === 'doc' ? stemOf(name) : stemOf(name).toLowerCase();
    return { type, uri, path: uri, name: `${stem}.${extension}`, size };
  }
  void deleteFile(uri);
  ToastHelper.showError('Error!', `File extension .${extension} is not an acceptable type`);
  return null;
}

async function edited(address: string, stem: string) {
  const result = await editImage(address);
  if (!result) return null;
  return accepted(await resizeImage(result, undefined, undefined, `${stem}.jpg`), 'image');
}

/** Turns, cuts and reduces a picture that is there already; the old file stays. */
export const editPhoto = (address: string) => told(() => edited(address, stampedName('photo')));

export const takePhoto = () =>
  told(async () => {
    const photo = await openCamera('image');
    return photo ? edited(photo, stampedName('photo')) : null;
  });

export const choosePhoto = () =>
  told(async () => {
    const picked = await pickFile('image');
    if (!picked) return null;
    // Only the reduced picture is kept.
    return edited(picked.uri, stemOf(picked.name)).finally(() => deleteFile(picked.uri));
  });

export const takeVideo = () =>
  told(async () => {
    const film = await openCamera('video');
    if (!film) return null;
    return accepted(await keepFile(film, stampedName('video', film)), 'video');
  });

export const chooseVideo = () =>
  told(async () => {
    const picked = await pickFile('video');
    return picked && accepted(picked, 'video');
  });

async function chooseFromFiles(type: 'audio' | 'doc') {
  try {
    const picked = await pickFile(type);
    return picked && accepted(picked, type);
  } catch (error) {
    EventLog.logAttcDocError('Error retrieve file.', EventLog.stringError(error).message);
    if (isAndroid) {
      const advice =
        'System cannot retrieve file from this directory. Please select from Internal Storage.';
      ToastHelper.showError('Error', advice);
    } else ToastHelper.showError('Error retrieving the file', 'Please try again later.');
    return null;
  }
}

export const chooseAudio = () => chooseFromFiles('audio');
export const chooseDocument = () => chooseFromFiles('doc');

const CAMERA = 'Take Using Camera...';
const GALLERY = 'Choose from Gallery...';
const RECORD = 'Record Audio...';
const LIBRARY = 'Choose from Library...';

/** Asks where it is to come from, first. */
export async function addPhoto() {
  const source = await showChoices('Select Photo Source', [CAMERA, GALLERY]);
  if (source === CAMERA) return takePhoto();
  return source && choosePhoto();
}

export async function addVideo() {
  const source = await showChoices('Select Video Source', [CAMERA, GALLERY]);
  if (source === CAMERA) return takeVideo();
  return source && chooseVideo();
}

/** `record` opens the recorder's page, which hands over the sound itself. */
export async function addAudio(record: () => void) {
  const source = await showChoices('Select an audio', [RECORD, LIBRARY]);
  if (source === RECORD) record();
  return source === LIBRARY ? chooseAudio() : null;
}
