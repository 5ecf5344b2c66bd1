import { useState } from 'react';
import { StyleSheet, Text } from 'react-native';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { ToastHelper } from '../../shell/store/ToastHelper';
import { Look } from '../../shell/theme';
import { FullPage } from '../layers/FullPage';
import { loadedLater } from '../loadedLater';
import { textStyles } from '../textStyles';

const EncyclopediaPage = loadedLater(() =>
  import('./EncyclopediaPage').then((file) => file.EncyclopediaPage),
);

/** Users with this feature tier see the URL of the open article, and can copy it. */
const TIER_WITH_ADDRESS = 3;
/** Two taps on the URL within this time copy it. */
const DOUBLE_TAP = 1000;

/** Preview of an encyclopedia article. It is open while `visible` is set in the store, which `dismiss` has to reset. */
export function WikiPreviewModal({ dismiss }: { dismiss: (result: object) => void }) {
  const { visible, title, resourceURL, featureTier } = useRead(StoreSelectors.getUiModalWiki);
  const [address, setAddress] = useState('');
  const close = () => {
    setAddress('');
    dismiss({});
  };
  return (
    <FullPage
      isOpen={visible}
      title={title}
      heading={
        address && featureTier === TIER_WITH_ADDRESS ? <AddressLine address={address} /> : undefined
      }
      closeIcon="x"
      closeLabel="Close"
      onClose={close}
    >
      {/^https?:/i.test(resourceURL ?? '') && (
        <EncyclopediaPage article={resourceURL ?? ''} onOpen={setAddress} onClose={close} />
      )}
    </FullPage>
  );
}

function AddressLine({ address }: { address: string }) {
  const [lastTap, setLastTap] = useState(0);
  const tap = async () => {
    const now = Date.now();
    const isSecond = now - lastTap <= DOUBLE_TAP;
    setLastTap(isSecond ? 0 : now);
    if (!isSecond) return;
    const { setStringAsync } = await import('expo-clipboard');
    await setStringAsync(address);
    ToastHelper.showSuccess('URL copied to clipboard!');
  };
  return (
    <Text selectable numberOfLines={1} onPress={() => void tap()} style={styles.address}>
      {address}
    </Text>
  );
}

const styles = StyleSheet.create({
  address: { ...textStyles.text, maxWidth: '100%', paddingVertical: Look.space.m },
});
