import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { ToastHelper } from '../../shell/store/ToastHelper';
import { Accessors } from '../../storage/Accessors';
import type { Le } from '../../storage/records';
import { TUTORIAL } from '../../storage/tutorial/tutorial';
import {
  SwipeableCommentButton,
  SwipeableDeleteButton,
  SwipeableDownloadButton,
  SwipeableMoveButton,
} from '../../widgets/lists/SwipeableButtons';
import { type SwipeAction, SwipeRow } from '../../widgets/lists/SwipeRow';
import { useColumns } from '../../widgets/lists/useColumns';
import { listKey } from '../state/entries';

type LeSwipeableRowProps = {
  course: Le;
  /** Id of the open folder; undefined in the library. */
  folderId?: number;
  children: ReactNode;
};

const REWARD_TEXTS: Record<string, string> = {
  1: 'Try harder next time!',
  2: "Woohoo! You're getting there!",
  3: 'Good job!',
  4: 'Great work!',
  5: 'Fantastic work! Well done!',
};

export function LeSwipeableRow({ course, folderId, children }: LeSwipeableRowProps) {
  const send = useSend();
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  const id = Accessors.LE.getId(course);
  const sessionId = course.SessionId ?? 0;
  const { buttonWidth, margin } = useColumns();

  const remove = () => {
    send(ActionCreators.leDeleteAttempt(id));
    send(ActionCreators.leSetIsDownloaded(id, false));
  };
  const download = () => {
    if (course.isCurrentlyDownloading) ToastHelper.showInfo('Download is already in progress.');
    else send(ActionCreators.leAddToDownloads({ id, sessionId, folderId }));
  };
  const showComment = () => {
    const comment = {
      title: REWARD_TEXTS[course.Reward ?? ''] ?? '',
      comment: course.EducatorComment,
      commentedBy: course.CommentedBy,
      commentedByImagePath: Accessors.LE.getEducatorProfileImagePath(course),
    };
    send(ActionCreators.uiLeLibraryShowCommentModal(true, comment));
  };
  const move = () => {
    if (!isOnline) {
      ToastHelper.showError('Offline', 'Please check your internet connection.');
      return;
    }
    send(ActionCreators.uiLeSetSelectedLesForMoving([{ id, sessionId }]));
    send(ActionCreators.navToExperienceFolderManager());
  };

  const actions: SwipeAction[] = [];
  if (id !== TUTORIAL.id) {
    actions.push(
      course.isOffline
        ? { Button: SwipeableDeleteButton, onPress: remove }
        : { Button: SwipeableDownloadButton, onPress: download },
    );
  }
  if (Number(course.Reward))
    actions.push({ Button: SwipeableCommentButton, onPress: showComment, staysOpen: true });
  actions.push({ Button: SwipeableMoveButton, onPress: move });

  return (
    <SwipeRow
      itemId={listKey(course)}
      name={Accessors.LE.getName(course)}
      actions={actions}
      style={styles.row}
      buttonWidth={buttonWidth}
      margin={margin}
    >
      {children}
    </SwipeRow>
  );
}

// Stretches all cards in a row to the same height.
const styles = StyleSheet.create({ row: { flexGrow: 1 } });
