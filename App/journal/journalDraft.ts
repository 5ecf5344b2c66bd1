// What stands in the journal's editor is kept at every change, so that it outlives the page.

import { EventLog } from '../shell/store/EventLog';
import { toJson } from '../storage/json';
import { KeyValue } from '../storage/KeyValue';
import { tellNotKept } from '../storage/keep';
import type { JournalDraft } from './UiJournalSlice';

/** One for each entry, and one for the entry that is new. */
const keyOf = (roleKey: string, extId = '') => `journalDraft.[${roleKey}]${extId}`;

/** `since`: when the entry was saved with which the draft began. */
type KeptDraft = JournalDraft & { since?: string };

/** Nothing is awaited: when the app goes, the last word must not stand in a queue. */
export function keepDraft(roleKey: string, extId: string | undefined, draft: KeptDraft) {
  // A guest's words would be the next guest's.
  if (roleKey) KeyValue.setItem(keyOf(roleKey, extId), toJson(draft)).catch(tellNotKept);
}

export function dropDraft(roleKey: string, extId: string | undefined) {
  KeyValue.removeItem(keyOf(roleKey, extId)).catch(EventLog.logError);
}

export const findDraft = (roleKey: string, extId: string | undefined) =>
  KeyValue.read<KeptDraft>(keyOf(roleKey, extId));
