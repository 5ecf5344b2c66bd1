import { getDocumentAsync } from 'expo-document-picker';
import { launchImageLibraryAsync, VideoExportPreset } from 'expo-image-picker';
import { DOCUMENT_EXTENSIONS, getMimeTypeFromExt } from './fileNames';
import { type ImportedFile, importFile } from './Utils';

export type FileKind = 'image' | 'video' | 'audio' | 'doc';

/**
 * MIME types, because phones can't filter by extension. Contains `text/*`, because phones disagree on the exact type of
 * CSV files.
 */
const DOCUMENT_TYPES = ['text/*', ...DOCUMENT_EXTENSIONS.map(getMimeTypeFromExt)];

async function chooseFile(kind: FileKind) {
  if (kind === 'audio' || kind === 'doc') {
    const type = kind === 'audio' ? 'audio/*' : DOCUMENT_TYPES;
    return (await getDocumentAsync({ type })).assets?.[0];
  }
  const { assets } = await launchImageLibraryAsync({
    mediaTypes: kind === 'image' ? 'images' : 'videos',
    quality: 0.8,
    // Shrinks videos, because they are uploaded over slow school networks. Android ignores this setting.
    videoExportPreset: VideoExportPreset.H264_640x480,
  });
  const [picked] = assets ?? [];
  return picked && { ...picked, name: picked.fileName ?? undefined };
}

/** Returns a copy of the chosen file, because the picker's own file is only temporary. Null if the user cancels. */
export async function pickFile(kind: FileKind): Promise<ImportedFile | null> {
  const picked = await chooseFile(kind);
  return picked ? importFile(picked.uri, picked.name, picked.mimeType) : null;
}
