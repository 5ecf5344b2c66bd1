// Type guards for the values in a request. Import them with `import * as is`, to write `is.text` or `is.number`.

export type Guard<T> = ((value: unknown) => value is T) & { description: string };
const guard = <T>(description: string, test: (value: unknown) => value is T): Guard<T> =>
  Object.assign(test, { description });

export const text = guard('a text', (value): value is string => typeof value === 'string');
export const number = guard('a number', (value): value is number => typeof value === 'number');
export const boolean = guard(
  'true or false',
  (value): value is boolean => typeof value === 'boolean',
);
export const list = guard('a list', (value): value is unknown[] => Array.isArray(value));
export const record = guard(
  'a record',
  (value): value is Record<string, unknown> =>
    typeof value === 'object' && value !== null && !Array.isArray(value),
);
export const date = guard(
  'a date',
  (value): value is string => typeof value === 'string' && !Number.isNaN(Date.parse(value)),
);
export const optional = <T>(innerGuard: Guard<T>) =>
  guard(
    `${innerGuard.description} or nothing`,
    (value): value is T | null | undefined =>
      value === null || value === undefined || innerGuard(value),
  );
