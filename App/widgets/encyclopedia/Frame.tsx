import { StyleSheet } from 'react-native';
import { WebView } from 'react-native-webview';

export type FrameProps = { html: string; title: string; onMessage: (text: string) => void };

/**
 * Shows a web page that has no access to the app: it can only send texts to `onMessage`. When the user opens a link in
 * it, `onMessage` gets the URL of the new page. For the page itself, it gets ''.
 */
export const Frame = ({ html, onMessage }: FrameProps) => (
  <WebView
    source={{ html }}
    originWhitelist={['about:*', 'https://*', 'http://*']}
    onMessage={({ nativeEvent }) => onMessage(nativeEvent.data)}
    onNavigationStateChange={({ url }) => onMessage(/^https?:/.test(url) ? url : '')}
    style={styles.frame}
  />
);

const styles = StyleSheet.create({ frame: { flex: 1 } });
