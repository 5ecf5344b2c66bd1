import { fireEvent, render, screen } from '@testing-library/react';
import { format } from 'date-fns/format';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { DateField } from './DateField';

const INITIAL_VALUE = new Date(2026, 4, 14, 8, 15);

function Form({ mode }: { mode: 'date' | 'time' }) {
  const [value, setValue] = useState<Date | null>(INITIAL_VALUE);
  return (
    <>
      <DateField label="When" mode={mode} value={value} onChange={setValue} />
      <output>{value && format(value, 'yyyy-MM-dd HH:mm')}</output>
    </>
  );
}

test('if a date before the minimum is typed, the field shows an error and does not report a new value', () => {
  const onChange = vi.fn();
  const min = new Date(2026, 4, 14);
  render(<DateField label="When" value={null} min={min} onChange={onChange} />);
  const field = screen.getByLabelText('When');
  const typeDate = (value: string) => {
    fireEvent.change(field, { target: { value } });
    fireEvent.blur(field);
  };
  typeDate('2026-05-13');
  expect(screen.getByRole('alert').textContent).toBe('Choose 14 May 2026 or later.');
  expect(field.getAttribute('aria-invalid')).toBe('true');
  expect(onChange).not.toHaveBeenCalled();
  typeDate('2026-05-14');
  expect(screen.queryByRole('alert')).toBeNull();
  expect(onChange).toHaveBeenCalledOnce();
});

test.each([
  ['date', '2026-05-20', '2026-05-20 12:00', '2026-05-20'],
  ['date', '', '2026-05-14 08:15', '2026-05-14'],
  ['date', '0002-05-20', '2026-05-14 08:15', '2026-05-14'],
  ['time', '21:30', '2026-05-14 21:30', '21:30'],
  ['time', '', '2026-05-14 08:15', '08:15'],
] as const)(
  'if a %s field with the value 2026-05-14 08:15 is changed to "%s", its value is then %s, and the field shows %s',
  (mode, typed, expectedValue, expectedText) => {
    render(<Form mode={mode} />);
    const field = screen.getByLabelText<HTMLInputElement>('When');
    fireEvent.change(field, { target: { value: typed } });
    fireEvent.blur(field);
    expect(screen.getByRole('status').textContent).toBe(expectedValue);
    expect(field.value).toBe(expectedText);
  },
);
