import { ActionCreators } from '../../shell/store/ActionCreators';
import { useMountEffect, useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { ColumnPage } from '../../widgets/ColumnPage';
import { EmptyPage } from '../../widgets/EmptyPage';
import { ListRow } from '../../widgets/lists/ListRow';
import { PageSpinner } from '../../widgets/Spinner';

export function HubsAddPlanScreen() {
  const send = useSend();
  const hub = useRead(StoreSelectors.getHubsCurrentHub);
  const plans = useRead(StoreSelectors.getHubsAvailablePlans);
  const isLoading = useRead(StoreSelectors.getHubIsLoadingPlan);
  const { Id = 0 } = hub;
  useMountEffect(() => send(ActionCreators.hubsGetAvailablePlansAttempt(hub)));

  return (
    <ColumnPage>
      {isLoading && <PageSpinner />}
      {!isLoading && plans.length === 0 && <EmptyPage icon="map" text="No plans available." />}
      {!isLoading &&
        plans.map((plan) => (
          <ListRow
            key={plan.Id}
            title={plan.Name ?? ''}
            onPress={() => send(ActionCreators.hubsAddNewPlanAttempt(Id, plan))}
          />
        ))}
    </ColumnPage>
  );
}
