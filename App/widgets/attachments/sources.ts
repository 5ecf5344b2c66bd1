// Gets attachments from the camera, the gallery or the file chooser. Each function returns a file in the app's own
// folder, or null if the user cancels or something fails. After a failure, an error toast has already been shown.
import { isAndroid, isIos } from '../../platform/device';
import { DOCUMENT_EXTENSIONS } from '../../platform/files/fileNames';
import { type FileKind, pickFile } from '../../platform/files/pickFile';
import {
  deleteFile,
  getExtFromName,
  type KeptFile,
  keepFile,
  NO_ROOM,
  needingRoom,
} from '../../platform/files/Utils';
import { NO_CONNECTION } from '../../shell/store/ask';
import { EventLog } from '../../shell/store/EventLog';
import { ToastHelper } from '../../shell/store/ToastHelper';
import type { AttachmentFile } from '../../storage/submissions';
import { showChoices } from '../layers/showChoices';
import { editImage } from './editImage';
import { openCamera } from './openCamera';
import { resizeImage } from './resizeImage';
import { stampedName } from './stampedName';

/** Has the format of the field `file` of an `Attachment`. */
export type PickedFile = Required<Omit<AttachmentFile, 'isTooLarge'>> & { type: FileKind };

const MEDIA_EXTENSIONS = 'png jpg jpeg mp3 mpeg mp4 mov wmv au wav wma aac m4a'.split(' ');
const ACCEPTED = [...MEDIA_EXTENSIONS, ...DOCUMENT_EXTENSIONS];

const stemOf = (name: string) => name.replace(/\.[^.]*$/, '').replace(/\s/g, '_');

async function told<Answer>(work: () => Promise<Answer>) {
  try {
    return await needingRoom(work());
  } catch (error) {
    const { name, message } = EventLog.stringError(error);
    // The scripts of the camera and the editor are loaded on first use, which fails offline.
    ToastHelper.showError('Error!', name === 'AsyncRequireError' ? NO_CONNECTION : message);
    return null;
  }
}

const NO_FORMAT = 'Invalid file format selected.';

/**
 * Returns the file if the servers accept its extension. Otherwise, deletes it, shows an error toast and returns null.
 */
function accepted({ uri, name, size }: KeptFile, type: FileKind): PickedFile | null {
  const extension = getExtFromName(name).toLowerCase();
  if (!extension) {
    void deleteFile(uri);
    EventLog.logAttcDocError(NO_FORMAT, name);
    ToastHelper.showError('Error', NO_FORMAT);
    return null;
  }
  if (ACCEPTED.includes(extension)) {
    const stem = type === 'doc' ? stemOf(name) : stemOf(name).toLowerCase();
    return { type, uri, path: uri, name: `${stem}.${extension}`, size };
  }
  void deleteFile(uri);
  ToastHelper.showError('Error!', `File extension .${extension} is not an acceptable type`);
  return null;
}

/**
 * Lets the user edit a picture. If another user has signed in meanwhile, they must not see it, so it is saved unedited.
 */
async function edited(address: string, stem: string, isHere = () => true) {
  const result = isHere() ? await editImage(address) : address;
  if (!result) return null;
  return accepted(await resizeImage(result, undefined, undefined, `${stem}.jpg`), 'image');
}

/** Edits a picture that is already attached. The old file is kept. */
export const editPhoto = (address: string) => told(() => edited(address, stampedName('photo')));

const takePhoto = () =>
  told(async () => {
    const photo = await openCamera('image');
    return photo ? edited(photo, stampedName('photo')) : null;
  });

export const choosePhoto = (isHere: () => boolean) =>
  told(async () => {
    const picked = await pickFile('image');
    if (!picked) return null;
    // Delete the original: only the reduced copy is needed.
    return edited(picked.uri, stemOf(picked.name), isHere).finally(() => deleteFile(picked.uri));
  });

const takeVideo = () =>
  told(async () => {
    const film = await openCamera('video');
    if (!film) return null;
    return accepted(await keepFile(film, stampedName('video', film)), 'video');
  });

const chooseVideo = () =>
  told(async () => {
    const picked = await pickFile('video');
    return picked && accepted(picked, 'video');
  });

async function chooseFromFiles(type: 'audio' | 'doc') {
  try {
    const picked = await needingRoom(pickFile(type));
    return picked && accepted(picked, type);
  } catch (error) {
    const { message } = EventLog.stringError(error);
    EventLog.logAttcDocError('Error retrieve file.', message);
    if (message === NO_ROOM) ToastHelper.showError('Error!', NO_ROOM);
    else if (isAndroid) {
      const advice =
        'System cannot retrieve file from this directory. Please select from Internal Storage.';
      ToastHelper.showError('Error', advice);
    } else ToastHelper.showError('Error retrieving the file', 'Please try again later.');
    return null;
  }
}

const chooseAudio = () => chooseFromFiles('audio');
const chooseDocument = () => chooseFromFiles('doc');

const CAMERA = 'Take Using Camera...';
const GALLERY = 'Choose from Gallery...';
const RECORD = 'Record Audio...';
const LIBRARY = 'Choose from Library...';

const SOURCES = {
  image: { take: takePhoto, choose: choosePhoto },
  video: { take: takeVideo, choose: chooseVideo },
};
/** Texts of the dialog. In the forum and in chats (`talk`), they differ from those on other pages. */
const QUESTIONS = {
  page: {
    image: { title: 'Select a photo', camera: CAMERA, label: undefined },
    video: { title: 'Select a video', camera: 'Take Video...', label: undefined },
  },
  talk: {
    image: { title: 'Select Photo Source', camera: CAMERA, label: 'PhotoOptions' },
    video: { title: 'Select Video Source', camera: CAMERA, label: 'VideoOptions' },
  },
};
export type Asking = keyof typeof QUESTIONS;

/**
 * Lets the user select a source, e.g. camera or gallery, and then the file. `record` opens the page for voice notes,
 * which attaches the recording itself: null is returned then.
 */
export async function addFile(
  kind: FileKind,
  asking: Asking,
  record: () => void,
  isHere: () => boolean,
) {
  if (kind === 'doc') return chooseDocument();
  if (kind === 'audio') {
    const isRecorded = asking === 'page' && isIos;
    const source = isRecorded ? RECORD : await showChoices('Select an audio', [RECORD, LIBRARY]);
    if (source === RECORD) record();
    return source === LIBRARY ? chooseAudio() : null;
  }
  const { title, camera, label } = QUESTIONS[asking][kind];
  const source = await showChoices(title, [camera, GALLERY], label);
  if (!source) return null;
  const { take, choose } = SOURCES[kind];
  return source === GALLERY ? choose(isHere) : take();
}
