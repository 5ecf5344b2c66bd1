import { inRole, open } from '../calls.ts';
import { cities, countries, grades, subjects, syllabi } from '../sample/places.ts';

export const country = [
  open('GET /allcountries', () => countries),
  inRole('GET /countries', () => countries),
  inRole('GET /cities/:code', ({ params }) => cities[params.code ?? ''] ?? []),
  inRole('GET /subjects', () => subjects),
  inRole('GET /school_levels', () => grades),
  inRole('GET /syllabi', () => syllabi),
];
