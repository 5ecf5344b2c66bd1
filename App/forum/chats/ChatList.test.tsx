import { fireEvent, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { expect, test } from 'vitest';
import { AMIRA_ID, JONAS_ID } from '../../../sandbox/sample/people';
import { cardsOf } from '../../shell/navigation/router';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { eventually } from '../../testing/startApp';
import { testFeature } from '../../testing/testFeature';
import { ForumFlows } from '../ForumFlows';
import { ChatList } from './ChatList';

const { sandbox, store, send, read, signIn } = testFeature(ForumFlows);

test('a group chat can still be opened after the account of its creator was deleted', async () => {
  const state = sandbox.state();
  state.users = state.users.filter(({ Profile }) => Profile.Id !== AMIRA_ID);
  signIn(JONAS_ID);
  send(ActionCreators.navReset('drawerStack'));
  render(
    <Provider store={store()}>
      <ChatList />
    </Provider>,
  );
  await eventually(() => expect(read(StoreSelectors.getUnreadMessageCountByUserId)).not.toBe(0));
  fireEvent.click(await screen.findByText('Garden Club'));
  const [page] = cardsOf(read(StoreSelectors.getNavigationState)).slice(-1);
  expect(page?.routeName).toBe('forumMemberChatPage');
});
