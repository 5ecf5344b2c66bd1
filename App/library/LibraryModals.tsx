import { lazy, Suspense, useState } from 'react';
import { ActionCreators } from '../shell/ActionCreators';
import { useRead, useSend } from '../shell/hooks';
import { useIsOnTop } from '../shell/navigation/useIsOnTop';
import { StoreSelectors } from '../shell/StoreSelectors';

// The library is the first page of most people: what only a press opens comes with the press.
const AdvancedFilterModal = lazy(() =>
  import('./AdvancedFilterModal').then((file) => ({ default: file.AdvancedFilterModal })),
);
const EducatorCommentModal = lazy(() =>
  import('./EducatorCommentModal').then((file) => ({ default: file.EducatorCommentModal })),
);
const CreateFolderModal = lazy(() =>
  import('./CreateFolderModal').then((file) => ({ default: file.CreateFolderModal })),
);

type LibraryModalsProps = { cardKey: string; onCreateFolder: (name: string) => void };

/** True from the first time on: what was chosen in a dialog is still there when it opens again. */
function useWas(isTrue: boolean) {
  const [was, setWas] = useState(isTrue);
  if (isTrue && !was) setWas(true);
  return was;
}

/** The dialogs of the library home and of a folder. */
export function LibraryModals({ cardKey, onCreateFolder }: LibraryModalsProps) {
  const send = useSend();
  const isOnTop = useIsOnTop(cardKey);
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  const showsFilter = useRead(StoreSelectors.getUiLeLibraryShowFilter) && isOnTop;
  const showsComment = useRead(StoreSelectors.getUiLeLibraryShowComment) && isOnTop;
  const showsCreation = useRead(StoreSelectors.getUiLeCreateFolderModalVisible) && isOnTop;
  const hadFilter = useWas(showsFilter);
  return (
    <Suspense fallback={null}>
      {hadFilter && <AdvancedFilterModal showModal={showsFilter} />}
      {showsComment && <EducatorCommentModal />}
      {showsCreation && isOnline && (
        <CreateFolderModal
          onCreate={onCreateFolder}
          onClose={() => send(ActionCreators.uiLeCloseCreateFolderModal())}
        />
      )}
    </Suspense>
  );
}
