import { useEffect, useState } from 'react';
import { ActionCreators } from '../shell/store/ActionCreators';
import { useRead, useSend } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';

/** Only what still stands so long after the last key is searched for. */
const PAUSE = 500;

/** Whom the account's users offer for a text, as it is typed. */
export function useUserSearch(text: string, hubUserType: number) {
  const send = useSend();
  const { Id: hubId = 0 } = useRead(StoreSelectors.getHubsCurrentHub);
  const results = useRead(StoreSelectors.getHubSearchUserResults);
  const isBusy = useRead(StoreSelectors.getHubsIsSearchingForUsers);
  const error = useRead(StoreSelectors.getHubSearchError);
  const [asked, setAsked] = useState('');

  useEffect(() => {
    if (!text) {
      send(ActionCreators.hubsSearchClearResults());
      return;
    }
    const timer = setTimeout(() => {
      setAsked(text);
      send(ActionCreators.hubsSearchForUserAttempt(hubId, hubUserType, text));
    }, PAUSE);
    return () => clearTimeout(timer);
  }, [send, hubId, hubUserType, text]);
  useEffect(() => () => void send(ActionCreators.hubsSearchClearResults()), [send]);

  const isNobody = !isBusy && results.length === 0 && !!text && asked === text;
  return { results, isBusy, isNobody, error };
}
