import type { AttachedFile } from '../../widgets/attachments/AttachedFile';
import { formatBytes } from '../../widgets/attachments/formatBytes';

/** A picture for a topic or a group: chosen, cut and reduced; nothing when the user turned back. */
export async function chooseTopicImage(): Promise<AttachedFile | null> {
  const { choosePhoto } = await import('../../widgets/attachments/sources');
  const photo = await choosePhoto();
  if (!photo) return null;
  const { uri, path, name, size } = photo;
  return { fileType: 'image', uri, path, name, size: formatBytes(size) };
}
