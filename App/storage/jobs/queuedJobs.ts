import { Database } from '../Database';
import { type JobKind, type JobOf, readJob } from '../JobTypes';

/** The queued jobs of one kind and owner, read. */
export const queuedJobs = <Kind extends JobKind>(type: Kind, createdBy: string) =>
  Database.fetchEntities('BgTask', { type, createdBy }).flatMap((task) => {
    const job = readJob(task);
    return job?.type === type ? [job as JobOf<Kind>] : [];
  });
