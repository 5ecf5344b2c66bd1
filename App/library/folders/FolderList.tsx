import { Image, StyleSheet, Text, View } from 'react-native';
import { Fonts, Images, Look, Metrics } from '../../shell/theme';
import type { Folder } from '../../storage/records';
import { EmptySection } from '../../widgets/EmptyPage';
import { Spinner } from '../../widgets/Spinner';
import { Touch } from '../../widgets/Touch';
import { textStyles } from '../../widgets/textStyles';
import { HorizontalScroller } from '../list/HorizontalScroller';
import { ListTitle } from '../list/ListTitle';

type FolderListProps = {
  folders: readonly Folder[];
  loading: boolean;
  onPress: (folder: Folder) => void;
  /**
   * Selects the text that is shown if there are no folders: `NOTHING_FOUND_TEXT` if true, `NO_FOLDERS_TEXT` if false.
   */
  filter?: boolean;
  /**
   * True if loading the folders has failed. An empty list then shows an error instead of saying that there are none.
   */
  hasFailed?: boolean;
  onRetry?: () => void;
};

export const NOTHING_FOUND_TEXT = 'No result found!';
const NO_FOLDERS_TEXT = 'You appear to currently have no folders here. Create one now!';

const LOADING_FAILED_TEXT = 'The folders could not be loaded.';

export const FolderList = ({
  folders,
  loading,
  onPress,
  filter = false,
  hasFailed = false,
  onRetry,
}: FolderListProps) => (
  <View style={styles.folders}>
    <View style={styles.title}>
      <ListTitle picture={Images.libraryFolderIcon} title="Folder" />
    </View>
    {folders.length > 0 ? (
      <HorizontalScroller contentContainerStyle={styles.strip}>
        {folders.map((folder) => (
          <Touch key={folder.Id} onPress={() => onPress(folder)} style={styles.tile}>
            <Image source={Images.libraryFolderIcon} style={styles.picture} resizeMode="contain" />
            <Text numberOfLines={1} style={styles.name}>
              {folder.Title}
            </Text>
          </Touch>
        ))}
      </HorizontalScroller>
    ) : loading ? (
      <View style={styles.loading}>
        <Spinner />
      </View>
    ) : (
      <View style={styles.empty}>
        {hasFailed ? (
          <EmptySection isFailed text={LOADING_FAILED_TEXT} onRetry={onRetry} />
        ) : (
          <EmptySection icon="folder" text={filter ? NOTHING_FOUND_TEXT : NO_FOLDERS_TEXT} />
        )}
      </View>
    )}
  </View>
);

const TILE_SIZE = 84;

const styles = StyleSheet.create({
  folders: { paddingBottom: Look.space.s },
  title: { paddingHorizontal: Metrics.marginHorizontal },
  strip: { paddingHorizontal: Metrics.marginHorizontal, gap: Look.space.s },
  tile: {
    width: TILE_SIZE,
    minHeight: TILE_SIZE,
    padding: Look.space.xs,
    gap: Look.space.s,
    borderRadius: Look.radius.card,
    backgroundColor: Look.tintBlue,
    outlineOffset: -2,
  },
  picture: { width: 44, height: 40 },
  name: { ...textStyles.small, fontSize: Fonts.size.small, color: '#1A1A1A', maxWidth: '100%' },
  loading: { minHeight: TILE_SIZE, justifyContent: 'center' },
  empty: { paddingHorizontal: Metrics.marginHorizontal, paddingBottom: Look.space.s },
});
