import type { Country } from './accountRecords';
import { service } from './service';

export function create(base: string) {
  const send = service(base);
  return { getCountryList: () => send.list<Country[]>('GET', '/allcountries') };
}
