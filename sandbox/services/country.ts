import { publicRoute, roleRoute } from '../routes.ts';
import { cities, countries, grades, subjects, syllabi } from '../sample/places.ts';

export const country = [
  publicRoute('GET /allcountries', () => countries),
  roleRoute('GET /countries', () => countries),
  roleRoute('GET /cities/:code', ({ params }) => cities[params.code ?? ''] ?? []),
  roleRoute('GET /subjects', () => subjects),
  roleRoute('GET /school_levels', () => grades),
  roleRoute('GET /syllabi', () => syllabi),
];
