import { useEffect, useEffectEvent } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import type { Dispatch } from 'redux';
import type { AppAction } from './ActionCreators';
import type { RootState } from './RootReducer';

/** `useRead(StoreSelectors.getLe, id)`: the value now, and a new drawing whenever it changes. */
export function useRead<Args extends unknown[], Value>(
  selector: (state: RootState, ...args: Args) => Value,
  ...args: Args
): Value {
  return useSelector((state: RootState) => selector(state, ...args), shallowEqual);
}

export const useSend = useDispatch.withTypes<Dispatch<AppAction>>();

/** Does something once, as the page opens. */
export function useOpening(work: () => void) {
  const open = useEffectEvent(work);
  useEffect(() => {
    open();
  }, []);
}
