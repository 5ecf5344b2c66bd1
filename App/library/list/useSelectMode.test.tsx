import { fireEvent, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { legacy_createStore } from 'redux';
import { expect, test } from 'vitest';
import { RootReducer } from '../../shell/store/RootReducer';
import { ExperienceFolderNavBar } from '../folders/ExperienceFolderNavBar';
import { LibraryNavBar } from '../LibraryNavBar';

test('opening and closing a folder turns off select mode in the library', () => {
  const store = legacy_createStore(RootReducer);
  const headers = ({ isFolderOpen }: { isFolderOpen: boolean }) => (
    <Provider store={store}>
      <LibraryNavBar />
      {isFolderOpen && <ExperienceFolderNavBar />}
    </Provider>
  );
  const { rerender } = render(headers({ isFolderOpen: false }));
  fireEvent.click(screen.getByLabelText('startSelectLe'));
  expect(screen.queryByText('Cancel')).not.toBeNull();
  rerender(headers({ isFolderOpen: true }));
  rerender(headers({ isFolderOpen: false }));
  expect(screen.queryByText('Cancel')).toBeNull();
});
