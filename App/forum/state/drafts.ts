import type { TopicCategory } from '../../shell/navigation/NavActions';
import type { ActionOf, Handlers } from '../../shell/store/slices';
import type { CommentDraft, ForumState, TopicForm } from './ForumState';

export const DraftActions = {
  /** Takes over the given fields only: a file may come long after it was asked for. */
  forumChangeTopicDraft: (category: TopicCategory, change: Partial<TopicForm>) =>
    ({ type: 'FORUM_TOPIC_DRAFT_CHANGE', category, change }) as const,
  forumChangeCommentDraft: (topicId: string, change: Partial<CommentDraft>) =>
    ({ type: 'FORUM_COMMENT_DRAFT_CHANGE', topicId, change }) as const,
};

const EMPTY_FORM: TopicForm = { topicName: '', description: '', tagText: '', tags: [], files: [] };
export const topicDraftOf = ({ topicDrafts }: ForumState, category: TopicCategory) =>
  topicDrafts[category] ?? EMPTY_FORM;

const EMPTY_COMMENT: CommentDraft = { text: '', files: [] };
export const commentDraftOf = ({ commentDrafts }: ForumState, topicId: string) =>
  commentDrafts[topicId] ?? EMPTY_COMMENT;

/** Other words are another text: under the old name the service would take it for the one that it has. */
const rewrite = <Draft extends object>(draft: Draft, change: Partial<Draft>): Draft => {
  const isReworded = ['text', 'topicName', 'description', 'tags'].some((words) => words in change);
  return { ...draft, ...(isReworded && { sentAs: undefined }), ...change };
};

export const DRAFT_HANDLERS: Handlers<ForumState, ActionOf<typeof DraftActions>> = {
  FORUM_TOPIC_DRAFT_CHANGE: (state, { category, change }) => {
    const form = rewrite(topicDraftOf(state, category), change);
    return { ...state, topicDrafts: { ...state.topicDrafts, [category]: form } };
  },
  FORUM_COMMENT_DRAFT_CHANGE: (state, { topicId, change }) => {
    const draft = rewrite(commentDraftOf(state, topicId), change);
    return { ...state, commentDrafts: { ...state.commentDrafts, [topicId]: draft } };
  },
};
