import { useEffect, useEffectEvent, useState } from 'react';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useOpening, useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import type { User } from '../../storage/records';

/** Only what still stands so long after the last key is searched for. */
const PAUSE = 500;

export type UserSearch = {
  /** None while the text that stands there has no answer yet. */
  found?: User[];
  isBusy: boolean;
  error: string;
  retry: () => void;
};

/** Whom the account's users offer for a text, as it is typed. */
export function useUserSearch(text: string, hubUserType: number): UserSearch {
  const send = useSend();
  const { Id: hubId = 0 } = useRead(StoreSelectors.getHubsCurrentHub);
  const results = useRead(StoreSelectors.getHubSearchUserResults);
  const isBusy = useRead(StoreSelectors.getHubsIsSearchingForUsers);
  const problem = useRead(StoreSelectors.getHubSearchError);
  /** The same text finds others when somebody else is looked for. */
  const question = `${hubUserType} ${text}`;
  const [asked, setAsked] = useState('');

  const search = () => {
    setAsked(question);
    send(ActionCreators.hubsSearchForUserAttempt(hubId, hubUserType, text));
  };
  const onPause = useEffectEvent(search);
  useEffect(() => {
    if (!text) return;
    const timer = setTimeout(onPause, PAUSE);
    return () => clearTimeout(timer);
  }, [text, question]);
  useOpening(
    () => {},
    () => send(ActionCreators.hubsSearchClearResults()),
  );

  const isAnswered = text !== '' && asked === question && !isBusy;
  const error = isAnswered ? problem : '';
  return {
    found: isAnswered && !error ? results : undefined,
    isBusy: isBusy || (text !== '' && asked !== question),
    error,
    retry: search,
  };
}
