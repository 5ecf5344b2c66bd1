import { decodeUrl } from '../../platform/files/fileNames';
import type { EquationRecord } from '../../storage/records';
import type { Attachment } from '../../storage/submissions';

export type FileOrEquation = Attachment | EquationRecord;

export const isFile = (record: FileOrEquation): record is Attachment => 'file' in record;
export const isEquation = (record: FileOrEquation): record is EquationRecord => !isFile(record);

const KIND_TITLES = [
  ['image', 'Photo'],
  ['audio', 'Audio'],
  ['video', 'Video'],
  ['doc', 'Document'],
] as const;

const newestFirst = (one: Attachment, other: Attachment) =>
  (other.id ?? Number.POSITIVE_INFINITY) - (one.id ?? Number.POSITIVE_INFINITY) || 0;

/**
 * Groups the files by kind, with the newest first. Removes duplicates, even if only one of the URLs is percent-encoded.
 */
export function groupFiles(attachments: readonly FileOrEquation[]) {
  const files = new Map<string, Attachment>();
  for (const record of attachments.filter(isFile).sort(newestFirst)) {
    const name = decodeUrl(record.file.uri);
    if (!files.has(name)) files.set(name, record);
  }
  const all = [...files.values()];
  return KIND_TITLES.map(([type, title]) => ({
    title,
    files: all.filter(({ file }) => file.type === type),
  })).filter((group) => group.files.length > 0);
}

export const getEquationKey = ({ Id, QuestionId, uniqueId }: EquationRecord) =>
  Id && QuestionId ? `${Id}_${QuestionId}` : `${uniqueId ?? Id}`;
