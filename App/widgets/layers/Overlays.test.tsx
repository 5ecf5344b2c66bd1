import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { type ReactNode, useState } from 'react';
import { Text } from 'react-native';
import { Provider } from 'react-redux';
import { legacy_createStore } from 'redux';
import { afterEach, expect, test, vi } from 'vitest';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { RootReducer } from '../../shell/store/RootReducer';
import { shownToast, ToastHelper } from '../../shell/store/ToastHelper';
import { Look } from '../../shell/theme';
import { Button } from '../Button';
import { Dialog } from './Dialog';
import { closeLayer, closeTopLayer, layers, openLayer } from './layers';
import { Overlays } from './Overlays';
import { showAlert } from './showAlert';

afterEach(() => {
  vi.useRealTimers();
  act(() => {
    layers.set([]);
    shownToast.set(null);
  });
});

const store = legacy_createStore(RootReducer);
const renderPage = (page?: ReactNode) =>
  render(
    <Provider store={store}>
      <Overlays>{page}</Overlays>
    </Provider>,
  );

const askToDelete = () =>
  showAlert('Delete folder', 'Its lessons stay.', [
    { text: 'Cancel', style: 'cancel' },
    { text: 'Delete', style: 'destructive' },
  ]);

const button = (name: string) => screen.getByRole('button', { name });

test.each([
  ['a click on a button', 'Delete', () => fireEvent.click(button('Delete'))],
  ['Escape', 'Cancel', () => fireEvent.keyDown(document.body, { key: 'Escape' })],
  ['the back button', 'Cancel', () => closeTopLayer()],
])(
  'when a dialog is closed with %s, the focus returns to the button that opened the dialog',
  async (_, expectedChoice, closeDialog) => {
    let choice: Promise<string> | undefined;
    renderPage(
      <Button
        text="Remove"
        onPress={() => {
          choice = askToDelete();
        }}
      />,
    );
    const opener = button('Remove');
    opener.focus();
    fireEvent.click(opener);
    expect(document.activeElement).toBe(button('Cancel'));
    expect(opener.closest('[inert]')).not.toBeNull();

    act(() => void closeDialog());
    expect(await choice).toBe(expectedChoice);
    await waitFor(() => expect(document.activeElement).toBe(opener));
    expect(opener.closest('[inert]')).toBeNull();
  },
);

test('a full-screen layer that is closed before its first render is removed from the list of layers', () => {
  renderPage();
  act(() => closeLayer(openLayer({ placement: 'full', content: 'A film', onClose() {} })));
  expect(layers.get()).toEqual([]);
});

test('a dialog that fails to render closes with an error toast, and can be opened again', async () => {
  for (const kind of ['error', 'warn'] as const) vi.spyOn(console, kind).mockReturnValue();
  let name: string | undefined;
  function Name() {
    if (!name) throw new Error('This record has no name');
    return <Text>{name}</Text>;
  }
  function Page() {
    const [isOpen, setOpen] = useState(false);
    return (
      <>
        <Button text="Options" onPress={() => setOpen(true)} />
        <Dialog isOpen={isOpen} onClose={() => setOpen(false)}>
          <Name />
        </Dialog>
      </>
    );
  }
  renderPage(<Page />);
  fireEvent.click(button('Options'));
  expect(screen.getByRole('alert').textContent).toContain('This could not be opened.');
  await waitFor(() => expect(layers.get()).toEqual([]));

  name = 'Year 5 Maple';
  fireEvent.click(button('Options'));
  expect(screen.getByText(name)).toBeTruthy();
});

test('if two dialogs are open, the back button closes the top one first', async () => {
  renderPage();
  const choices: string[] = [];
  act(() => {
    void showAlert('First').then(() => choices.push('first'));
    void showAlert('Second').then(() => choices.push('second'));
  });
  act(() => void closeTopLayer());
  await waitFor(() => expect(choices).toEqual(['second']));
  act(() => void closeTopLayer());
  await waitFor(() => expect(choices).toEqual(['second', 'first']));
  expect(closeTopLayer()).toBe(false);
});

test('a toast that replaces an earlier toast stays visible for its full duration', () => {
  vi.useFakeTimers();
  renderPage();
  act(() => ToastHelper.showInfo('Sync in progress'));
  act(() => void vi.advanceTimersByTime(Look.motion.toast - 100));
  act(() => ToastHelper.showSuccess('Sync completed'));
  expect(screen.queryByText('Sync in progress')).toBeNull();

  act(() => void vi.advanceTimersByTime(Look.motion.toast - 100));
  expect(screen.getByRole('status').textContent).toBe('Sync completed');
  act(() => void vi.advanceTimersByTime(1000));
  expect(screen.queryByText('Sync completed')).toBeNull();
});

test('a toast that appears while the user is in another app can still be read when they return', () => {
  vi.useFakeTimers();
  renderPage();
  act(() => void store.dispatch(ActionCreators.appSetState('background')));
  act(() => ToastHelper.showError('Failed!', 'Answer was not accepted.'));
  act(() => void vi.advanceTimersByTime(60_000));
  act(() => void store.dispatch(ActionCreators.appSetState('active')));
  act(() => void vi.advanceTimersByTime(Look.motion.error - 100));
  expect(screen.getByRole('alert').textContent).toContain('Answer was not accepted.');
  act(() => void vi.advanceTimersByTime(1000));
  expect(screen.queryByRole('alert')).toBeNull();
});
