import { StyleSheet, Text, View } from 'react-native';
import { ActionCreators } from '../shell/store/ActionCreators';
import { useRead, useSend } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { Look } from '../shell/theme';
import { ColumnPage } from '../widgets/ColumnPage';
import { textStyles } from '../widgets/textStyles';
import { HubItineraryPlanCard } from './content/HubItineraryPlanCard';
import { HubSettingsSwitchRow } from './HubSettingsSwitchRow';

export function HubsSettingsScreen() {
  const send = useSend();
  const { Id, ShowAnswer = false } = useRead(StoreSelectors.getHubsCurrentHub);
  const plan = useRead(StoreSelectors.getHubPlan);
  return (
    <ColumnPage>
      <Text role="heading" aria-level={2} style={styles.heading}>
        Itinerary plan
      </Text>
      <HubItineraryPlanCard plan={plan} />
      <View style={styles.gap} />
      <HubSettingsSwitchRow
        text="Show answer"
        isOn={ShowAnswer}
        isLoading={useRead(StoreSelectors.getHubsIsUpdatingShowAnswer)}
        onToggle={(isOn) => Id && send(ActionCreators.hubsUpdateShowAnswerAttempt(Id, isOn))}
        description="If this is enabled, students will be able to view answers to the questions in this hub."
      />
    </ColumnPage>
  );
}

const styles = StyleSheet.create({
  heading: { ...textStyles.heading, padding: Look.space.l },
  gap: { height: 30 },
});
