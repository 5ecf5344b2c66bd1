import { StyleSheet, View } from 'react-native';
import { ActionCreators } from '../shell/store/ActionCreators';
import { useSend } from '../shell/store/hooks';
import { Colors } from '../shell/theme';
import { BarButton } from '../widgets/bars/BarButton';
import { Icon } from '../widgets/Icon';

type Props = { id: number; sessionId: number; isBusy?: boolean; isFailed?: boolean };

export function CourseInfoButton({ id, sessionId, isBusy, isFailed }: Props) {
  const send = useSend();
  if (isBusy || isFailed) return null;
  return (
    <BarButton
      label="Lesson Info"
      onPress={() => send(ActionCreators.navToExperienceInfo(id, sessionId))}
    >
      <View style={styles.ring}>
        <Icon name="info" size={24} color={Colors.blue} />
      </View>
    </BarButton>
  );
}

const styles = StyleSheet.create({
  ring: {
    width: 34,
    height: 34,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 17,
    borderWidth: 1,
    borderColor: Colors.blue,
    backgroundColor: Colors.white,
  },
});
