import { publicRoute, type Route } from '../routes.ts';
import { answerRoutes } from './answers.ts';
import { assessmentRoutes } from './assessments.ts';
import { auth } from './auth.ts';
import { chatRoutes } from './chats.ts';
import { codes } from './codes.ts';
import { country } from './country.ts';
import { folderRoutes } from './folders.ts';
import { forumRoutes } from './forum.ts';
import { hubRoutes } from './hubs.ts';
import { itinerary } from './itinerary.ts';
import { journalRoutes } from './journals.ts';
import { lessonRoutes } from './lessons.ts';
import { maps } from './maps.ts';
import { provider } from './provider.ts';
import { store } from './store.ts';
import { user } from './user.ts';
import { web } from './web.ts';

/** The routes by URL prefix. The app uses these prefixes if its settings name one `backend` for all services. */
export const services: Record<string, Route[]> = {
  '/auth': auth,
  '/learning': [
    ...lessonRoutes,
    ...folderRoutes,
    ...answerRoutes,
    ...journalRoutes,
    ...assessmentRoutes,
    ...hubRoutes,
  ],
  '/itinerary': itinerary,
  '/forum': [...forumRoutes, ...chatRoutes],
  '/store': store,
  // Simulates the public service that returns the location of the device's IP address.
  '/geo': [
    publicRoute('GET /json', () => ({ ip: '127.0.0.1', city: 'Leiden', region: 'South Holland' })),
  ],
  '/maps': maps,
  '/provider': provider,
  '/user': user,
  '/country': country,
  '/web': web,
  '/assets/codes': codes,
};
