import type { Country } from './accountRecords';
import { createHttpClient } from './httpClient';

export function create(base: string) {
  const send = createHttpClient(base);
  return { getCountryList: () => send.list<Country[]>('GET', '/allcountries') };
}
