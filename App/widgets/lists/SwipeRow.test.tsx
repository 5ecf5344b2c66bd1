import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { Button } from '../Button';
import { SwipeableDeleteButton, SwipeableMoveButton } from './SwipeableButtons';
import { SwipeRow } from './SwipeRow';

test('the left arrow key shows the buttons behind the focused row, and hides those of the row that was open before', () => {
  const remove = vi.fn();
  render(
    ['Museum', 'Bridge'].map((name) => (
      <SwipeRow
        key={name}
        actions={[
          { Button: SwipeableDeleteButton, onPress: () => remove(name) },
          { Button: SwipeableMoveButton, onPress: () => {} },
        ]}
      >
        <Button text={name} />
      </SwipeRow>
    )),
  );
  const deleteButtons = () => screen.queryAllByRole('button', { name: 'Delete' });
  const row = (name: string) => screen.getByRole('button', { name });
  expect(deleteButtons()).toHaveLength(0);

  act(() => row('Museum').focus());
  fireEvent.keyDown(row('Museum'), { key: 'ArrowLeft' });
  expect(document.activeElement).toBe(deleteButtons()[0]);

  act(() => row('Bridge').focus());
  fireEvent.keyDown(row('Bridge'), { key: 'ArrowLeft' });
  // The first row is closing: its buttons are already hidden from screen readers.
  expect(deleteButtons()).toHaveLength(1);

  fireEvent.click(document.activeElement ?? document.body);
  expect(remove.mock.calls).toEqual([['Bridge']]);
  expect(document.activeElement).toBe(row('Bridge'));
});
