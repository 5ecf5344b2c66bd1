/** What forum and chats get: the size is a text, as "1.5 MB". */
export type AttachedFile = {
  fileType: string;
  uri: string;
  name: string;
  path: string;
  size: string;
};
