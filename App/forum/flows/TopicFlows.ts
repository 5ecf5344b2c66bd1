import { appendFile } from '../../platform/formFile';
import { getExtFromName, getMimeTypeFromExt, getNameFromPath } from '../../platform/Utils';
import { randomUUID } from '../../platform/uuid';
import type { ForumApi, ForumRefusal } from '../../services/ForumApi';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { handleEach, handleLatest, put, select } from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { ToastHelper } from '../../widgets/ToastHelper';
import { categoryOf } from '../state/topics';
import { htmlOf } from '../typedText';
import {
  ask,
  NO_TOPIC,
  refuse,
  SUSPENDED,
  SUSPENDED_FOR_POSTS,
  suspend,
  suspensionIn,
} from './ask';

const PAUSE = 5000;
const NO_ACCESS = "Sorry, you don't have access to this topic.";
/** Stands for a file whose kind is not allowed. */
export const NO_FILE = '00000000-0000-0000-0000-000000000000';

const hasBannedWord = ({ content, title, tags }: ForumRefusal) =>
  [content, title, tags].some((words) => words?.length);

export const TopicFlows = (api: ForumApi) => [
  function* watchSearchMyTopic() {
    yield* handleLatest('FORUM_TOPICS_LIST_SEARCH_ATTEMPT', function* (action) {
      const { searchText, categoryType } = action;
      const fail = ActionCreators.forumSearchTopicsListFailure;
      const reply = yield* ask({
        send: ({ accountId, who }) =>
          api.getTopicsBySearchKeyword({ searchText, accountId, categoryType }, ...who),
        fail,
        lost: 'Unable to search topics. Please try again later.',
        pause: PAUSE,
      });
      if (!reply) return;
      if (!reply.ok) return yield* refuse(fail());
      yield* put(
        reply.data
          ? ActionCreators.forumSearchTopicsListSuccess(reply.data)
          : ActionCreators.forumSearchTopicsListReset(),
      );
    });
  },

  function* watchForumGetTopicDetail() {
    yield* handleLatest('FORUM_GET_TOPIC_DETAIL_ATTEMPT', function* ({ topicId }) {
      const fail = ActionCreators.forumGetTopicDetailFailure;
      const reply = yield* ask({
        send: ({ who }) => api.getTopicDetail(topicId, ...who),
        fail,
        lost: 'Unable to fetch topic detail. Please try again later.',
        pause: PAUSE,
      });
      if (!reply) return;
      if (reply.ok && reply.data) {
        yield* put(ActionCreators.forumGetTopicDetailSuccess(reply.data));
      } else if (reply.status === 404) {
        yield* put(ActionCreators.forumTopicDeleteFromListing(topicId));
        yield* refuse(fail(NO_TOPIC), NO_TOPIC);
      } else if (reply.status === 401) {
        yield* put(ActionCreators.forumTopicDeleteFromListing(topicId));
        yield* refuse(fail(NO_ACCESS, topicId), NO_ACCESS);
      } else yield* refuse(fail());
    });
  },

  function* watchIncreaseTopicViewCount() {
    yield* handleEach('FORUM_INCREASE_TOPIC_VIEWCOUNT_ATTEMPT', function* ({ topicId }) {
      const fail = ActionCreators.forumIncreaseTopicViewCountFailure;
      const reply = yield* ask({
        send: ({ who }) => api.increaseTopicViewCount(topicId, ...who),
        fail,
      });
      if (!reply) return;
      yield* put(reply.ok ? ActionCreators.forumIncreaseTopicViewCountSuccess(topicId) : fail());
    });
  },

  function* watchCreateTopic() {
    yield* handleEach('FORUM_CREATE_TOPIC_ATTEMPT', function* ({ topic, files, topicImage }) {
      const fail = ActionCreators.forumCreateTopicFailure;
      // The draft keeps the id, so that the service never makes the topic twice.
      const category = categoryOf(topic.categoryType);
      const { sentAs: id = randomUUID() } = yield* select(
        StoreSelectors.getForumTopicDraft,
        category,
      );
      yield* put(ActionCreators.forumChangeTopicDraft(category, { sentAs: id }));
      const reply = yield* ask({
        send: ({ schoolId, accountId, forumUserId, forumRoleId, who }) =>
          api.createTopic(
            {
              id,
              ...topic,
              content: htmlOf(topic.content),
              schoolId,
              accountId,
              membershipUser_Id: forumUserId,
              Role_Id: forumRoleId,
              pending: false,
            },
            ...who,
          ),
        fail,
        lost: 'Unable to create post. Please try again later.',
        isWish: true,
        asMember: true,
      });
      if (!reply) return;
      if (reply.ok) {
        if (!reply.data) return yield* refuse(fail());
        const created = { category: { slug: topic.categoryType }, ...reply.data };
        if (created.post_Id) {
          yield* put(
            ActionCreators.forumUploadPostAttachmentsAttempt(files, created.post_Id, created.id),
          );
        }
        ToastHelper.showSuccess('Success', 'Topic Created.');
        yield* put(ActionCreators.forumCreateTopicSuccess(created, id));
        yield* put(ActionCreators.forumNewestTopicsListAttempt(0));
        yield* put(ActionCreators.forumUserNewestTopicsListAttempt(0));
        // Last, since the picture is put on the topic that the store has by then.
        if (topicImage) {
          yield* put(ActionCreators.forumUploadTopicImageAttempt(created.id, topicImage));
        }
        return;
      }
      const reason = suspensionIn(reply);
      if (reason) yield* suspend(fail(reason), SUSPENDED_FOR_POSTS);
      else if (reply.data && hasBannedWord(reply.data)) {
        yield* put(ActionCreators.forumCreateTopicFoundBannedWord(reply.data));
      } else yield* refuse(fail());
    });
  },

  function* watchUploadTopicImage() {
    yield* handleEach('FORUM_UPLOAD_TOPIC_IMAGE_ATTEMPT', function* ({ topicId, topicImage }) {
      const fail = ActionCreators.forumUploadTopicImageFailure;
      const lost = 'Unable to upload topic image. Please try again later.';
      const { uri, path } = topicImage;
      const name = getNameFromPath(path);
      const reply = yield* ask({
        send: async ({ accountId, forumUserId, token }) => {
          const form = new FormData();
          form.append('AccountId', String(accountId));
          form.append('TopicId', topicId);
          form.append('MembershipUser_Id', forumUserId);
          const type = getMimeTypeFromExt(getExtFromName(name));
          await appendFile(form, 'File', { uri, name, type });
          return api.updateTopicImage(form, token);
        },
        fail,
        lost,
        isWish: true,
        asMember: true,
      });
      if (!reply) return;
      if (reply.ok && reply.data === NO_FILE) {
        const error = 'Topic Image - This file extension do not support.';
        yield* refuse(fail(error), 'This file extension do not support.');
      } else if (reply.ok && reply.data) {
        yield* put(ActionCreators.forumUploadTopicImageSuccess(topicId, uri));
        ToastHelper.showSuccess('Success', 'Topic image updated.');
      } else if (reply.status === 404) {
        yield* put(ActionCreators.forumTopicDeleteFromListing(topicId));
        yield* refuse(fail(NO_TOPIC), NO_TOPIC);
      } else if (suspensionIn(reply)) yield* suspend(fail('User suspended'), SUSPENDED);
      else yield* refuse(fail(), lost);
    });
  },

  function* watchDeleteTopic() {
    yield* handleEach('FORUM_DELETE_TOPIC_ATTEMPT', function* ({ topicId }) {
      const fail = ActionCreators.forumDeleteTopicFailure;
      const reply = yield* ask({
        send: ({ accountId, forumUserId, who }) =>
          api.deleteTopicByTopicId({ topicId, accountId, membershipUser_Id: forumUserId }, ...who),
        fail,
        lost: 'Unable to delete topic. Please try again later.',
        isWish: true,
        asMember: true,
      });
      if (!reply) return;
      const reason = suspensionIn(reply);
      if (reply.ok && reply.data) {
        yield* put(ActionCreators.forumDeleteTopicSuccess(topicId));
        ToastHelper.showSuccess('Success', 'Topic deleted.');
      } else if (reason) yield* suspend(fail(reason), SUSPENDED_FOR_POSTS);
      else yield* refuse(fail());
    });
  },
];
