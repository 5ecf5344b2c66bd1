import { Database } from '../Database';
import { type JobKind, type JobOf, readJob } from '../JobTypes';

export const queuedJobs = <Kind extends JobKind>(type: Kind, createdBy: string) =>
  Database.fetchEntities('BgTask', { type, createdBy }).flatMap((task) => {
    const job = readJob(task);
    return job?.type === type ? [job as JobOf<Kind>] : [];
  });
