import { useEffect, useEffectEvent, useMemo } from 'react';
import { FlatList, StyleSheet } from 'react-native';
import { ActionCreators } from '../shell/store/ActionCreators';
import { useRead, useSend } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { Look } from '../shell/theme';
import { Accessors } from '../storage/Accessors';
import type { OfflineJournal } from '../storage/StoredRecords';
import { Button } from '../widgets/Button';
import { EmptyPage } from '../widgets/EmptyPage';
import { askToLogin } from '../widgets/layers/askToLogin';
import { PullToRefresh } from '../widgets/lists/PullToRefresh';
import { Page } from '../widgets/Page';
import { PageSpinner } from '../widgets/Spinner';
import { JournalListRow } from './JournalListRow';

const NO_ENTRIES = 'No journal yet';
const NO_SAVED_ENTRIES = `${NO_ENTRIES} on this device. Yours appear here when you are online.`;

const toMs = (journal: OfflineJournal) => Accessors.Journal.getDate(journal)?.getTime() ?? 0;

/** Compares times in milliseconds, not the date texts, because these may have different time zones. */
function sortByDate(journals: OfflineJournal[], isAscending: boolean) {
  const direction = isAscending ? 1 : -1;
  return journals
    .map((journal) => ({ journal, dateMs: toMs(journal) }))
    .sort(
      (one, other) =>
        direction * (one.dateMs - other.dateMs || one.journal.createdAt - other.journal.createdAt),
    )
    .map(({ journal }) => journal);
}

export function JournalScreen() {
  const send = useSend();
  const unsorted = useRead(StoreSelectors.getJournalAll);
  const isAscending = useRead(StoreSelectors.getUiJournalSort);
  const isLoading = useRead(StoreSelectors.getJournalIsFetching);
  const error = useRead(StoreSelectors.getJournalError);
  const isGuest = useRead(StoreSelectors.getAuthGuestStatus);
  const journals = useMemo(() => sortByDate(unsorted, isAscending), [unsorted, isAscending]);

  const load = () => void send(ActionCreators.journalListAttempt());
  // Loads the list when the page opens, and again when the network is lost or back.
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  const reload = useEffectEvent(load);
  useEffect(() => reload(), [isOnline]);

  const addEntry = () => (isGuest ? askToLogin() : send(ActionCreators.navToJournalNew()));
  const remove = ({ journalId, extId }: OfflineJournal) => {
    if (isGuest) askToLogin();
    else send(ActionCreators.journalDeleteAttempt(journalId, extId));
  };

  return (
    <Page>
      {error && !journals.length ? (
        <EmptyPage isFailed text={error} onRetry={load} />
      ) : isLoading && !journals.length ? (
        <PageSpinner />
      ) : (
        <FlatList
          data={journals}
          keyExtractor={({ extId }) => extId}
          refreshControl={<PullToRefresh refreshing={isLoading} onRefresh={load} />}
          style={styles.fill}
          contentContainerStyle={styles.list}
          renderItem={({ item }) => (
            <JournalListRow
              journal={item}
              onOpen={() => send(ActionCreators.navToJournalView(item.name, item.extId))}
              onDelete={() => remove(item)}
            />
          )}
          ListEmptyComponent={
            <EmptyPage
              icon="notebook-pen"
              text={isOnline || isGuest ? NO_ENTRIES : NO_SAVED_ENTRIES}
            >
              <Button text="Add one now" onPress={addEntry} />
            </EmptyPage>
          }
        />
      )}
    </Page>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  list: { flexGrow: 1, ...Look.column.read },
});
