import { differenceInYears } from 'date-fns/differenceInYears';
import { startOfDay } from 'date-fns/startOfDay';

const EU_COUNTRY_CODES =
  'AT BE BG HR CY CZ DK EE FI FR DE GR HU IE IT LV LT LU MT NL PL PT RO SK SI ES SE'.split(' ');
const DEFAULT_AGE_LIMIT = 18;
const AGE_LIMITS: Record<string, number> = {
  JP: 20,
  US: 13,
  ...Object.fromEntries(EU_COUNTRY_CODES.map((code) => [code, 16])),
};

/** Whether the user is too young for an account without a parent's consent. The age limit depends on the country. */
export const needsConsent = (countryCode: string, birthday: Date): boolean =>
  differenceInYears(new Date(), startOfDay(birthday)) <
  (AGE_LIMITS[countryCode] ?? DEFAULT_AGE_LIMIT);
