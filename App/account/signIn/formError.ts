import type { ApiReply, Refusal } from '../../services/request';
import { UserFacingError } from '../../shell/store/flows';
import type { FieldErrors } from '../../shell/store/WorkSlice';

/** Returns the error messages by field, those about the whole form under ''. */
const fieldErrorsOf = ({ ModelState = {} }: Refusal): FieldErrors =>
  Object.fromEntries(
    Object.entries(ModelState).map(([name, texts]) => [
      // "model.NewPassword" becomes "newpassword".
      name.replace(/^.*\./, '').toLowerCase(),
      [texts].flat().join('\n'),
    ]),
  );

/**
 * Returns the error to throw if the server refuses a form: with the messages for all fields, or its general message.
 */
export function formError(title: string, reply: ApiReply) {
  const refusal = (!reply.ok && reply.data) || {};
  const fieldErrors = fieldErrorsOf(refusal);
  const text = refusal.ModelState ? Object.values(fieldErrors).join('\n') : refusal.Message;
  return new UserFacingError(title, text || (reply.problem ?? title), undefined, fieldErrors);
}
