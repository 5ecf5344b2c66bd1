import type { AttachmentFile } from '../../storage/submissions';

/** Where a recording goes when it is saved, and what it answers. */
export type RecordingContent = {
  /** The question, as HTML or as text. */
  note?: string | null;
} & (
  | { type: 'library'; sessionId: number; questionId: number }
  | { type: 'assessment'; sessionId: number; taskId: number }
  | { type: 'journal' | 'topic'; handleSave: (file: AttachmentFile) => void }
);
