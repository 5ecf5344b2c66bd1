import type { AttachmentFile } from '../../storage/submissions';

/** Where a recording is attached when it is saved. */
export type RecordingTarget = {
  /** The question that the recording answers, as HTML or plain text. The recorder shows it. */
  note?: string | null;
} & (
  | { type: 'library'; sessionId: number; questionId: number }
  | { type: 'assessment'; sessionId: number; taskId: number }
  | { type: 'journal' | 'topic'; handleSave: (file: AttachmentFile) => void }
);
