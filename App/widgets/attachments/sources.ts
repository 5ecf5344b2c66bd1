// Where attachments come from. Each of these answers a file that is already in the app's own store, or nothing when the
// user turned back or it could not be had; then the user has been told why.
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

/** Goes as it is into an attachment's `file`. */
export type PickedFile = Required<Omit<AttachmentFile, 'isTooLarge'>> & { type: FileKind };

const MEDIA_EXTENSIONS = 'png jpg jpeg mp3 mpeg mp4 mov wmv au wav wma aac m4a'.split(' ');
const ACCEPTED = [...MEDIA_EXTENSIONS, ...DOCUMENT_EXTENSIONS];

const stemOf = (name: string) => name.replace(/\.[^.]*$/, '').replace(/\s/g, '_');

async function told<Answer>(work: () => Promise<Answer>) {
  try {
    return await needingRoom(work());
  } catch (error) {
    const { name, message } = EventLog.stringError(error);
    // Camera and editor are parts of the app that a first visit may not have brought yet.
    ToastHelper.showError('Error!', name === 'AsyncRequireError' ? NO_CONNECTION : message);
    return null;
  }
}

const NO_FORMAT = 'Invalid file format selected.';

/** What the services take; anything else is removed again. */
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

/** A picture that is there only when somebody else is here stays as it is: they must not see it. */
async function edited(address: string, stem: string, isHere = () => true) {
  const result = isHere() ? await editImage(address) : address;
  if (!result) return null;
  return accepted(await resizeImage(result, undefined, undefined, `${stem}.jpg`), 'image');
}

/** Turns, cuts and reduces a picture that is there already; the old file stays. */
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
    // Only the reduced picture is kept.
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
/** Forum and chats ask in words of their own. */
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

/** Asks where it is to come from, first. `record` opens the recorder's page, which hands over the sound itself. */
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
