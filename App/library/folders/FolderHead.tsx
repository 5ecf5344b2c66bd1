import { Image, StyleSheet, Text, View } from 'react-native';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { ToastHelper } from '../../shell/store/ToastHelper';
import { Images, Look, Metrics } from '../../shell/theme';
import type { Folder } from '../../storage/records';
import { Icon } from '../../widgets/Icon';
import { showAlert } from '../../widgets/layers/showAlert';
import { Spinner } from '../../widgets/Spinner';
import { Touch } from '../../widgets/Touch';
import { textStyles } from '../../widgets/textStyles';

type FolderHeadProps = { folder: Partial<Folder>; title: string; onEdit: () => void };

const CONFIRM = 'Confirm';

export function FolderHead({ folder, title, onEdit }: FolderHeadProps) {
  const send = useSend();
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  const isOpening = useRead(StoreSelectors.getLeInFoldersFetching);
  const isBusy = useRead(StoreSelectors.getLeIsRenamingFolder);

  const edit = () => {
    if (isOnline) onEdit();
    else ToastHelper.showError('Error', 'Unable to rename folders while offline.');
  };
  const remove = async (folderId: number) => {
    if (!isOnline) {
      ToastHelper.showError('Error', 'Unable to delete folders while offline.');
      return;
    }
    if (folder.Type) {
      ToastHelper.showError('Error', 'Default Folder is not allowed to delete.');
      return;
    }
    const choice = await showAlert(
      'Delete folder',
      "Are you sure you want to delete this folder? All folders in this folder will be removed, and all LEs in this folder will be moved to the parent's folder.",
      [
        { text: 'Cancel', style: 'cancel' },
        { text: CONFIRM, style: 'destructive' },
      ],
    );
    if (choice === CONFIRM) send(ActionCreators.leDeleteFolderAttempt(folderId));
  };

  const { Id } = folder;
  return (
    <View style={styles.head}>
      <Image source={Images.libraryFolderIcon} resizeMode="contain" style={styles.picture} />
      <View style={styles.facts}>
        {/* Prefer `LEs.length`: `NumberOfSubLEs` doesn't include lessons that were moved to the folder later. */}
        {Id !== undefined && (
          <Text style={textStyles.small}>
            {folder.LEs?.length ?? folder.NumberOfSubLEs ?? 0} Item(s)
          </Text>
        )}
        <Text role="heading" aria-level={2} style={textStyles.name}>
          {folder.Title ?? title}
        </Text>
      </View>
      {(isBusy || isOpening) && <Spinner />}
      {/* `Id` is missing until the folder has loaded. */}
      {!isBusy && Id !== undefined && (
        <>
          <Touch aria-label="Rename folder" onPress={edit} style={styles.button}>
            <Icon name="pencil" />
          </Touch>
          <Touch aria-label="Delete folder" onPress={() => void remove(Id)} style={styles.button}>
            <Icon name="trash-2" color={Look.errorColor} />
          </Touch>
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  head: {
    minHeight: 72,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    paddingHorizontal: Metrics.marginHorizontal,
    gap: Look.space.xs,
  },
  picture: { width: 52, height: 52, marginRight: Look.space.s },
  // In a very narrow window, the buttons wrap to the next line. Otherwise, each line of the name would have one letter.
  facts: { flex: 1, minWidth: 80 },
  button: { borderRadius: Look.radius.round },
});
