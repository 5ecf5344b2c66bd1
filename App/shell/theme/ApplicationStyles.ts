import type { TextStyle, ViewStyle } from 'react-native';
import { Colors } from './Colors';
import { Metrics } from './Metrics';

type ScreenStyles = {
  mainContainer: ViewStyle;
  section: ViewStyle;
  sectionText: TextStyle;
  subtitle: TextStyle;
};

const screen: ScreenStyles = {
  mainContainer: { flex: 1, backgroundColor: Colors.background },
  section: {
    margin: Metrics.section,
    padding: Metrics.baseMargin,
    borderTopColor: Colors.frost,
    borderTopWidth: 0.5,
    borderBottomColor: Colors.frost,
    borderBottomWidth: 1,
  },
  sectionText: {
    color: Colors.snow,
    marginVertical: Metrics.smallMargin,
    textAlign: 'center',
    fontWeight: 'bold',
  },
  subtitle: {
    color: Colors.snow,
    padding: Metrics.smallMargin,
    marginBottom: Metrics.smallMargin,
    marginHorizontal: Metrics.smallMargin,
  },
};

export const ApplicationStyles = { screen };
