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
  const getDeleteButtons = () => screen.queryAllByRole('button', { name: 'Delete' });
  const getRow = (name: string) => screen.getByRole('button', { name });
  expect(getDeleteButtons()).toHaveLength(0);

  act(() => getRow('Museum').focus());
  fireEvent.keyDown(getRow('Museum'), { key: 'ArrowLeft' });
  expect(document.activeElement).toBe(getDeleteButtons()[0]);

  act(() => getRow('Bridge').focus());
  fireEvent.keyDown(getRow('Bridge'), { key: 'ArrowLeft' });
  // The first row is closing: its buttons are already hidden from screen readers.
  expect(getDeleteButtons()).toHaveLength(1);

  fireEvent.click(document.activeElement ?? document.body);
  expect(remove.mock.calls).toEqual([['Bridge']]);
  expect(document.activeElement).toBe(getRow('Bridge'));
});
