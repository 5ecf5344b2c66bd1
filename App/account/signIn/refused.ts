import type { ApiReply, Refusal } from '../../services/request';
import { Trouble } from '../../shell/store/flows';
import type { Faults } from '../../shell/store/WorkSlice';

/** By field; what is wrong with the form as a whole has no name. */
const faultsOf = ({ ModelState = {} }: Refusal): Faults =>
  Object.fromEntries(
    Object.entries(ModelState).map(([name, texts]) => [
      // "model.NewPassword"
      name.replace(/^.*\./, '').toLowerCase(),
      [texts].flat().join('\n'),
    ]),
  );

/** The trouble with a form that a service has not taken: every field's texts, or the one message there is. */
export function refused(title: string, reply: ApiReply) {
  const refusal = (!reply.ok && reply.data) || {};
  const faults = faultsOf(refusal);
  const text = refusal.ModelState ? Object.values(faults).join('\n') : refusal.Message;
  return new Trouble(title, text || (reply.problem ?? title), undefined, faults);
}
