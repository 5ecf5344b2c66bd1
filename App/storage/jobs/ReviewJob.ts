import type { LeApi } from '../../services/LeApi';
import { call } from '../../shell/store/flows';
import { ToastHelper } from '../../widgets/ToastHelper';
import { JOB_TYPE_REVIEW_UPSERT } from '../JobTypes';
import { failAndNotify, type JobHandlers, problemOf, unanswered } from './handling';

/** Stars without a text go silently, either way. */
export const reviewJobs = (leApi: LeApi): JobHandlers => ({
  [JOB_TYPE_REVIEW_UPSERT]: {
    *handle({ data: { review, rating, leId } }, { token, roleKey }) {
      const reply = yield* call(leApi.submitReview, token, review, rating, leId, roleKey);
      const wait = unanswered(reply);
      if (wait) return wait;
      if (review && reply.ok) ToastHelper.showSuccess('Review sent!', 'Thank you for your review.');
      if (review && !reply.ok)
        failAndNotify(problemOf(reply), 'Unable to submit review, please try again later');
      return 'done';
    },
  },
});
