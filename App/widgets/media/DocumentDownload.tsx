import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, Text } from 'react-native';
import { downloadFile, getNameFromPath } from '../../platform/files/Utils';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { ToastHelper } from '../../shell/store/ToastHelper';
import { Colors, Look } from '../../shell/theme';
import { parseUrl } from '../html/links';
import { Icon } from '../Icon';
import { Spinner } from '../Spinner';
import { Touch } from '../Touch';
import { textStyles } from '../textStyles';
import { openDocument } from './openDocument';
import { useLocalCopy } from './useLocalCopy';

function showDownloadError(url: string) {
  if (parseUrl(url)?.host) ToastHelper.showError('Error!', 'Unable to download file.');
  else
    ToastHelper.showError('Unable to download the document', 'Please make sure the url is valid.');
}

/**
 * Link to a document within a text. Downloads the document as soon as the link is shown, for opening it offline later.
 */
export function DocumentDownload({ url }: { url: string }) {
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  const localUrl = useLocalCopy(url, true);
  const [isFetching, setFetching] = useState(false);
  const isBusy = isFetching || !localUrl;

  const showErrorIfMissing = useEffectEvent(() => {
    if (localUrl === url && isOnline) showDownloadError(url);
  });
  useEffect(() => {
    if (localUrl) showErrorIfMissing();
  }, [localUrl]);

  const handlePress = async () => {
    setFetching(true);
    const copy = localUrl === url ? await downloadFile(url).catch(() => null) : localUrl;
    setFetching(false);
    if (copy) await openDocument(copy, 'Unable open the file');
    else showDownloadError(url);
  };
  const name = getNameFromPath(url);
  return (
    <Touch
      aria-label={`Open document: ${name}`}
      aria-busy={isBusy}
      disabled={isBusy}
      onPress={() => void handlePress()}
      style={styles.bar}
    >
      {isBusy ? <Spinner /> : <Icon name="file-text" size={20} color={Colors.darkBlue} />}
      <Text numberOfLines={1} style={styles.name}>
        {name}
      </Text>
    </Touch>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    justifyContent: 'flex-start',
    gap: Look.space.s,
    paddingHorizontal: Look.space.m,
    marginVertical: Look.space.s,
    borderRadius: Look.radius.card,
    backgroundColor: Look.tintBlue,
  },
  name: { ...textStyles.strong, flexShrink: 1, color: Colors.darkBlue },
});
