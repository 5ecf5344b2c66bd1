import { StyleSheet } from 'react-native';
import { WebView } from 'react-native-webview';

export type SandboxedFrameProps = {
  html: string;
  title: string;
  onMessage: (text: string) => void;
};

/**
 * Shows HTML as a web page without access to the app: the page can only send texts to `onMessage`. If the user opens a
 * link in the page, `onMessage` also gets the URL of the new page; it gets '' when the original page is shown.
 */
export const SandboxedFrame = ({ html, onMessage }: SandboxedFrameProps) => (
  <WebView
    source={{ html }}
    originWhitelist={['about:*', 'https://*', 'http://*']}
    onMessage={({ nativeEvent }) => onMessage(nativeEvent.data)}
    onNavigationStateChange={({ url }) => onMessage(/^https?:/.test(url) ? url : '')}
    style={styles.frame}
  />
);

const styles = StyleSheet.create({ frame: { flex: 1 } });
