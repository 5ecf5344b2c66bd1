import { getDocumentAsync } from 'expo-document-picker';
import { launchImageLibraryAsync, VideoExportPreset } from 'expo-image-picker';
import { DOCUMENT_EXTENSIONS, getMimeTypeFromExt } from './fileNames';
import { type KeptFile, keepFile } from './Utils';

export type FileKind = 'image' | 'video' | 'audio' | 'doc';

/** Phones know whole types, and whole families of them. Who calls a table plain text is not sure. */
const DOCUMENTS = ['text/*', ...DOCUMENT_EXTENSIONS.map(getMimeTypeFromExt)];

async function choose(kind: FileKind) {
  if (kind === 'audio' || kind === 'doc') {
    const type = kind === 'audio' ? 'audio/*' : DOCUMENTS;
    return (await getDocumentAsync({ type })).assets?.[0];
  }
  const { assets } = await launchImageLibraryAsync({
    mediaTypes: kind === 'image' ? 'images' : 'videos',
    quality: 0.8,
    // Films travel over school networks. Only iOS makes them smaller.
    videoExportPreset: VideoExportPreset.H264_640x480,
  });
  const [picked] = assets ?? [];
  return picked && { ...picked, name: picked.fileName ?? undefined };
}

/** Lets the user choose a file, and copies it at once: a picker's address dies with the page. */
export async function pickFile(kind: FileKind): Promise<KeptFile | null> {
  const picked = await choose(kind);
  return picked ? keepFile(picked.uri, picked.name, picked.mimeType) : null;
}
