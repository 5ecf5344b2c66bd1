import { Images } from '../../shell/theme';
import { FloatingButton } from '../../widgets/FloatingButton';

type CreateFolderActionButtonProps = { isOnline: boolean; onPress: () => void };

export const CreateFolderActionButton = ({ isOnline, onPress }: CreateFolderActionButtonProps) =>
  isOnline && (
    <FloatingButton
      label="Add"
      picture={Images.libraryListAdd}
      actions={[{ text: 'Create new Folder', icon: 'folder-plus', onPress }]}
    />
  );
