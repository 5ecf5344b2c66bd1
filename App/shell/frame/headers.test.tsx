import { act, fireEvent, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { legacy_createStore } from 'redux';
import { expect, test } from 'vitest';
import { cardsOf } from '../navigation/router';
import { ActionCreators, type AppAction } from '../store/ActionCreators';
import { RootReducer, type RootState } from '../store/RootReducer';
import { CardPage } from './CardPage';

/** Dispatches `actions` and renders the top page. `sentActions` collects what is dispatched after that. */
function renderTopPage(...actions: AppAction[]) {
  const sentActions: AppAction[] = [];
  const store = legacy_createStore((state: RootState | undefined, action: AppAction) => {
    sentActions.push(action);
    return RootReducer(state, action);
  });
  for (const action of [ActionCreators.navReset('drawerStack'), ...actions]) store.dispatch(action);
  const namesOfOpenPages = () =>
    cardsOf(store.getState().navigation).map(({ routeName }) => routeName);
  const card = cardsOf(store.getState().navigation).at(-1);
  if (!card) throw new Error('no card');
  sentActions.length = 0;
  render(
    <Provider store={store}>
      <CardPage card={card} />
    </Provider>,
  );
  const press = (label: string) => fireEvent.click(screen.getByLabelText(label));
  const send = (action: AppAction) => act(() => void store.dispatch(action));
  return { store, sentActions, namesOfOpenPages, press, send };
}

const openLesson = ActionCreators.navToExperienceView(1, 2);
const folderLoaded = (Id: number) =>
  ActionCreators.leGetLesAndFoldersInFolderSuccess({
    Id,
    Title: '',
    LEs: [],
    Folders: [],
  } as never);

test('the download button downloads the selected lessons and clears the selection', () => {
  const { store, sentActions, press, send } = renderTopPage();
  press('startSelectLe');
  expect(store.getState().ui.le.showSelectDownload).toBe(true);
  send(ActionCreators.leAddSelectedLE(1, 2, false));
  press('downloadSelectedLeButton');
  expect(sentActions.at(-1)).toMatchObject({ toDownload: [{ id: 1, sessionId: 2 }] });
  expect(store.getState().le.downloads.selectedLEs).toEqual([]);
  expect(store.getState().ui.le.showSelectDownload).toBe(false);
});

test('selected lessons can be moved to a folder only when the app is online', () => {
  const { store, namesOfOpenPages, press, send } = renderTopPage();
  for (const isOnline of [false, true]) {
    send(ActionCreators.appSetOnline(isOnline));
    press('startSelectLe');
    send(ActionCreators.leAddSelectedLE(1, 2, false));
    press('Move to a folder');
    expect(namesOfOpenPages().includes('experienceFolderManager')).toBe(isOnline);
    expect(store.getState().le.downloads.selectedLEs).toEqual([]);
  }
  expect(store.getState().ui.le.selectedLesForMoving).toMatchObject([{ id: 1 }]);
});

test.each([
  [
    'when the form for a new folder is open, the back button first closes the form, then one folder per press',
    true,
    [2, 1, 0],
  ],
  [
    'when the app is offline, the form for a new folder is hidden, so each press of the back button closes a folder',
    false,
    [1, 0],
  ],
])('%s', (_, isOnline, foldersLeft) => {
  const { store, namesOfOpenPages, press } = renderTopPage(
    ActionCreators.appSetOnline(isOnline),
    folderLoaded(1),
    folderLoaded(2),
    ActionCreators.navToExperienceFolder(1, 'One'),
    ActionCreators.uiLeOpenCreateFolderModal(),
  );
  for (const folders of foldersLeft) {
    press('Back');
    expect(store.getState().le.folderStack).toHaveLength(folders);
    expect(namesOfOpenPages()).toHaveLength(folders ? 2 : 1);
    expect(store.getState().ui.le.createFolderModalVisible).toBe(false);
  }
});

test.each([
  [
    'if a lesson has a map, the back button on its phases page closes only the phases page',
    true,
    ['experienceLibrary', 'experienceView'],
  ],
  [
    'if a lesson has no map, the back button on its phases page also closes the lesson page',
    false,
    ['experienceLibrary'],
  ],
])('%s', (_, hasSiteMap, pagesLeft) => {
  const phases = ActionCreators.navToExperiencePhases(1, 2, 3, '', undefined, hasSiteMap);
  const { namesOfOpenPages, press } = renderTopPage(openLesson, phases);
  press('Back');
  expect(namesOfOpenPages()).toEqual(pagesLeft);
});

test('if the header of a page cannot be rendered, the page still has a back button', () => {
  const malformedTitle = { title: 'Dunes' } as unknown as string;
  const { namesOfOpenPages, press } = renderTopPage(
    ActionCreators.navToExperienceFolder(1, malformedTitle),
  );
  press('Back');
  expect(namesOfOpenPages()).toEqual(['experienceLibrary']);
});
