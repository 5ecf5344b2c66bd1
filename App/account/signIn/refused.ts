import type { ApiReply, Refusal } from '../../services/request';
import { Trouble } from '../../shell/store/flows';

/** What is wrong with a form: every field's texts, or the one message there is. */
const textOf = ({ ModelState, Message }: Refusal): string | undefined =>
  ModelState ? Object.values(ModelState).flat().join('\n') : Message;

/** The trouble with a form that a service has not taken. */
export const refused = (title: string, reply: ApiReply) =>
  new Trouble(title, (!reply.ok && reply.data && textOf(reply.data)) || (reply.problem ?? title));
