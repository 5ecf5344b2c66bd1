import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { Provider } from 'react-redux';
import { applyMiddleware, legacy_createStore, type Middleware } from 'redux';
import { expect, test } from 'vitest';
import type { AppAction } from '../../shell/store/ActionCreators';
import { RootReducer } from '../../shell/store/RootReducer';
import type { Le } from '../../storage/records';
import { Button } from '../../widgets/Button';
import { Overlays } from '../../widgets/layers/Overlays';
import { useOpenLesson } from './useOpenLesson';

const OWN_COPY: Le = { LeId: 7, SessionId: 0, UserType: 1 };
const LEARNER_ENTRY: Le = { LeId: 7, SessionId: 12, UserType: 3 };
const TEACHER_ENTRY: Le = { LeId: 7, SessionId: 15, UserType: 2 };

function OpenButton({ les, le }: { les: Le[]; le: Le }) {
  const open = useOpenLesson(les);
  return <Button text="Open" onPress={() => void open(le.LeId ?? 0, le.SessionId ?? 0)} />;
}

test.each([
  {
    userIs: 'a learner who opens a lesson is not',
    les: [LEARNER_ENTRY, OWN_COPY],
    le: LEARNER_ENTRY,
    asks: false,
  },
  {
    userIs: 'an owner who opens their own copy of a lesson is not',
    les: [OWN_COPY, LEARNER_ENTRY],
    le: OWN_COPY,
    asks: false,
  },
  {
    userIs: "an owner who opens a session's copy of a lesson is",
    les: [OWN_COPY, LEARNER_ENTRY],
    le: LEARNER_ENTRY,
    asks: true,
  },
  {
    userIs: 'a teacher who opens a lesson is',
    les: [LEARNER_ENTRY, TEACHER_ENTRY],
    le: TEACHER_ENTRY,
    asks: true,
  },
])('$userIs asked whether to notify the learners', async ({ les, le, asks }) => {
  const dispatchedTypes: string[] = [];
  const recordAction: Middleware = () => (next) => (action) => {
    dispatchedTypes.push((action as AppAction).type);
    return next(action);
  };
  const store = legacy_createStore(RootReducer, applyMiddleware(recordAction));
  render(
    <Provider store={store}>
      <Overlays>
        <OpenButton les={les} le={le} />
      </Overlays>
    </Provider>,
  );
  fireEvent.click(screen.getByRole('button', { name: 'Open' }));
  if (asks) fireEvent.click(await screen.findByRole('button', { name: 'OK' }));
  await waitFor(() => expect(dispatchedTypes).toContain('NAV_PUSH'));
  expect(dispatchedTypes.includes('LE_SEND_START_NOTIFICATION_ATTEMPT')).toBe(asks);
});
