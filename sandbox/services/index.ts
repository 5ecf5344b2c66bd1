import type { Route } from '../calls.ts';
import { answerRoutes } from './answers.ts';
import { auth } from './auth.ts';
import { country } from './country.ts';
import { folderRoutes } from './folders.ts';
import { lessonRoutes } from './lessons.ts';
import { user } from './user.ts';
import { web } from './web.ts';

/** The services, each under the prefix that the app gives it for one `backend`. */
export const services: Record<string, Route[]> = {
  '/auth': auth,
  '/learning': [...lessonRoutes, ...folderRoutes, ...answerRoutes],
  '/user': user,
  '/country': country,
  '/web': web,
};
