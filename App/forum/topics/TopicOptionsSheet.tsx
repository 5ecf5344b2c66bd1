import { ActionCreators } from '../../shell/store/ActionCreators';
import { useIsSameRole, useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { ToastHelper } from '../../shell/store/ToastHelper';
import { Accessors } from '../../storage/Accessors';
import type { ForumTopic } from '../../storage/records';
import { toForumAttachment } from '../../widgets/attachments/ForumAttachment';
import { useFilePicker } from '../../widgets/attachments/useFilePicker';
import { Sheet, SheetOption } from '../../widgets/layers/Sheet';
import { showAlert } from '../../widgets/layers/showAlert';

const ROLE_CHANGED = [
  'Topic image not changed',
  'The account or role had changed before it was ready.',
] as const;

type TopicOptionsSheetProps = {
  isOpen: boolean;
  onClosed: () => void;
  topic: ForumTopic;
  // `onAttach` adds a file to the topic's first post, and `onReport` reports this post.
  onAttach: () => void;
  onReport: () => void;
};

export function TopicOptionsSheet({
  isOpen,
  onClosed,
  topic,
  onAttach,
  onReport,
}: TopicOptionsSheetProps) {
  const send = useSend();
  const isSameRole = useIsSameRole();
  const userId = useRead(StoreSelectors.getForumUserId);
  const role = useRead(StoreSelectors.getUserCurrentGroupRoleInfo);
  const isOwner = !!userId && topic.user?.id === userId;
  const isAdmin = Accessors.Account.getGroupName(role) === 'Administrator';

  const closeAndRun = (work: () => unknown) => () => {
    onClosed();
    void work();
  };
  // Close the sheet only after the user has picked a photo. If the user cancels, the sheet stays open.
  const { choosePhoto } = useFilePicker((photo) => {
    onClosed();
    if (isSameRole())
      send(ActionCreators.forumUploadTopicImageAttempt(topic.id, toForumAttachment(photo)));
    else ToastHelper.showInfo(...ROLE_CHANGED);
  });
  const remove = async () => {
    const choice = await showAlert(
      'Delete topic',
      'Delete topic will remove all topic posts permanently. Confirm?',
      [
        { text: 'Cancel', style: 'cancel' },
        { text: 'OK', style: 'destructive' },
      ],
    );
    if (choice === 'OK' && isSameRole()) send(ActionCreators.forumDeleteTopicAttempt(topic.id));
  };
  return (
    <Sheet isOpen={isOpen} onClose={onClosed}>
      {isOwner && (
        <>
          <SheetOption text="Change Topic Image" icon="image" onPress={() => void choosePhoto()} />
          <SheetOption text="Add Attachment" icon="paperclip" onPress={closeAndRun(onAttach)} />
          {topic.category?.slug === 'PrivateTopics' && (
            <SheetOption
              text="Add User"
              icon="user-plus"
              onPress={closeAndRun(() => send(ActionCreators.navToForumAddLearner(topic.id)))}
            />
          )}
        </>
      )}
      {(isOwner || isAdmin) && (
        <SheetOption text="Delete" icon="trash-2" onPress={closeAndRun(remove)} />
      )}
      {!isOwner && <SheetOption text="Report" icon="flag" onPress={closeAndRun(onReport)} />}
    </Sheet>
  );
}
