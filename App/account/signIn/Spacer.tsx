import { View } from 'react-native';

export const Spacer = ({ height }: { height: number }) => <View style={{ height }} />;
