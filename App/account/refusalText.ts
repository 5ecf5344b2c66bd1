import type { Refusal } from '../services/request';

/** What is wrong with a form: every field's texts, or the one message there is. */
export const refusalText = ({ ModelState, Message }: Refusal): string | undefined =>
  ModelState ? Object.values(ModelState).flat().join('\n') : Message;
