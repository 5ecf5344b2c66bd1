import { Colors } from './Colors';
import { Metrics } from './Metrics';

/** How the app's own controls are set where their owners do not say otherwise. */
export const UiTheme = {
  navigationBar: {
    height: Metrics.navBarHeight,
    rowMarginBottom: Metrics.navBarOffset,
    statusBarColor: Colors.navBar,
    title: { fontSize: 16, color: '#566068', fontWeight: '600', letterSpacing: -0.1 },
    button: {
      textMarginBottom: Metrics.narBarButtonTextOffset,
      justifyContent: 'flex-end',
      color: Colors.nabBarButtonColor,
      iconPaddingTop: Metrics.narBarButtonIconOffset,
    },
  },
  screen: { backgroundColor: '#ffffff' },
} as const;
