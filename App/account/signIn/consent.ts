import { differenceInYears } from 'date-fns/differenceInYears';
import { startOfDay } from 'date-fns/startOfDay';

const EUROPE =
  'AT BE BG HR CY CZ DK EE FI FR DE GR HU IE IT LV LT LU MT NL PL PT RO SK SI ES SE'.split(' ');
const OTHER = 18;
const LIMITS: Record<string, number> = {
  JP: 20,
  US: 13,
  ...Object.fromEntries(EUROPE.map((code) => [code, 16])),
};

/** Below the age of the country somebody needs a parent's consent to have an account. */
export const needsConsent = (countryCode: string, birthday: Date): boolean =>
  differenceInYears(new Date(), startOfDay(birthday)) < (LIMITS[countryCode] ?? OTHER);
