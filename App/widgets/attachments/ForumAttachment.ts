import type { AttachmentFile } from '../../storage/submissions';
import { formatBytes } from './formatBytes';

/** A file attached to a forum post or a chat message. `size` is a text such as "1.5 MB". */
export type ForumAttachment = {
  fileType: string;
  uri: string;
  name: string;
  path: string;
  size: string;
};

export const toForumAttachment = ({ type, uri, path, name = '', size = 0 }: AttachmentFile) => ({
  fileType: type,
  uri,
  path,
  name,
  size: formatBytes(size),
});
