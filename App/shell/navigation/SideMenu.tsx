import { Pressable, Text, View } from 'react-native';
import { ActionCreators } from '../ActionCreators';
import { useSend } from '../hooks';

export function SideMenu() {
  const send = useSend();
  return (
    <View>
      <Pressable onPress={() => send(ActionCreators.navToExperienceLibrary())}>
        <Text>Library</Text>
      </Pressable>
    </View>
  );
}
