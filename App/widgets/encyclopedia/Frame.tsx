import { StyleSheet } from 'react-native';
import { WebView } from 'react-native-webview';

export type FrameProps = { html: string; title: string; onMessage: (text: string) => void };

/** A page that has no part in the app: it can only send texts. Where its reader goes on to is told as well. */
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
