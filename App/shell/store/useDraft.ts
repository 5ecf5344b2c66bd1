import { useRef, useState } from 'react';
import { useStore } from 'react-redux';
import { randomUUID } from '../../platform/uuid';
import { cardsOf } from '../navigation/router';
import { ActionCreators } from './ActionCreators';
import { useOpening, useRead, useSend } from './hooks';
import type { RootState } from './RootReducer';
import { StoreSelectors } from './StoreSelectors';

/**
 * What somebody changes in a form: in the store and on the device from the first letter, and there again when the app was
 * killed. Who closes the form gives it up. It holds the changes alone: the rest of a record may be newer by then.
 */
export function useDraft<Form extends object>(form: string) {
  const send = useSend();
  const store = useStore<RootState>();
  const ownerNow = () => StoreSelectors.getUserGroupExtId(store.getState());
  const [owner] = useState(ownerNow);
  // A guest's words would be the next guest's.
  const [key] = useState(() => `[${owner || randomUUID()}]${form}`);
  const kept = useRead(StoreSelectors.getDraft, key);
  const draft: Partial<Form> = kept ?? {};
  const [isRestored, setRestored] = useState(!!kept);
  const drop = () => send(ActionCreators.draftDrop(key));
  const cards = () =>
    cardsOf(StoreSelectors.getNavigationState(store.getState())).map((card) => card.key);
  const [card] = useState(() => cards().at(-1));
  const isOpen = useRef(false);
  useOpening(
    () => {
      isOpen.current = true;
    },
    () => {
      isOpen.current = false;
      // Who was signed out meanwhile has not closed it, nor has another tab that took over.
      if (ownerNow() === owner && !cards().some((each) => each === card)) drop();
    },
  );
  return {
    draft,
    change: (part: Partial<Form>) => {
      // A picture may be ready only after the form was closed.
      if (isOpen.current) send(ActionCreators.draftChange(key, part));
    },
    /** It is from before the app was killed. */
    isRestored,
    discard: () => {
      setRestored(false);
      drop();
    },
  };
}
