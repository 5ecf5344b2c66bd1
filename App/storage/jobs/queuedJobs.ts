import { Database } from '../Database';
import { type JobOf, type JobType, readJob } from '../JobTypes';

export const queuedJobs = <Type extends JobType>(type: Type, createdBy: string) =>
  Database.fetchEntities('BgTask', { type, createdBy }).flatMap((task) => {
    const job = readJob(task);
    return job?.type === type ? [job as JobOf<Type>] : [];
  });
