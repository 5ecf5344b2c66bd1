import { useState } from 'react';
import { StyleSheet, Text } from 'react-native';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { ToastHelper } from '../../shell/store/ToastHelper';
import { Look } from '../../shell/theme';
import { FullPage } from '../layers/FullPage';
import { lazyWithRetry } from '../lazyWithRetry';
import { textStyles } from '../textStyles';

const EncyclopediaPage = lazyWithRetry(() =>
  import('./EncyclopediaPage').then((file) => file.EncyclopediaPage),
);

/** Users with this feature tier see the URL of the open article, and can copy it. */
const FEATURE_TIER_WITH_URL = 3;
/** Two taps on the URL within this time copy it. */
const DOUBLE_TAP_MS = 1000;

/** Preview of an encyclopedia article. Open while `visible` is true in the store; `dismiss` has to reset that value. */
export function WikiPreviewModal({ dismiss }: { dismiss: (result: object) => void }) {
  const { visible, title, resourceURL, featureTier } = useRead(StoreSelectors.getUiModalWiki);
  const [url, setUrl] = useState('');
  const close = () => {
    setUrl('');
    dismiss({});
  };
  return (
    <FullPage
      isOpen={visible}
      title={title}
      heading={url && featureTier === FEATURE_TIER_WITH_URL ? <CopyableUrl url={url} /> : undefined}
      closeIcon="x"
      closeLabel="Close"
      onClose={close}
    >
      {/^https?:/i.test(resourceURL ?? '') && (
        <EncyclopediaPage articleUrl={resourceURL ?? ''} onOpen={setUrl} onClose={close} />
      )}
    </FullPage>
  );
}

function CopyableUrl({ url }: { url: string }) {
  const [lastTapTime, setLastTapTime] = useState(0);
  const handleTap = async () => {
    const now = Date.now();
    const isDoubleTap = now - lastTapTime <= DOUBLE_TAP_MS;
    setLastTapTime(isDoubleTap ? 0 : now);
    if (!isDoubleTap) return;
    const { setStringAsync } = await import('expo-clipboard');
    await setStringAsync(url);
    ToastHelper.showSuccess('URL copied to clipboard!');
  };
  return (
    <Text selectable numberOfLines={1} onPress={() => void handleTap()} style={styles.url}>
      {url}
    </Text>
  );
}

const styles = StyleSheet.create({
  url: { ...textStyles.text, maxWidth: '100%', paddingVertical: Look.space.m },
});
