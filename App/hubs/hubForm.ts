import type { Hub } from '../storage/records';
import type { AttachmentFile } from '../storage/submissions';

/** A hub as its form hands it over; a file in `ImagePath` is a new cover that is still to be sent. */
export type HubForm = Omit<Hub, 'Id' | 'ImagePath'> & {
  Id?: number;
  ImagePath: string | AttachmentFile;
};
