import { appendFile } from '../../platform/formFile';
import { getExtFromName, getMimeTypeFromExt, getNameFromPath } from '../../platform/Utils';
import { randomUUID } from '../../platform/uuid';
import type { ForumApi } from '../../services/ForumApi';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { handleEach, handleLatest, put, select } from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import type { ForumPostFile } from '../../storage/records';
import type { AttachedFile } from '../../widgets/attachments/AttachedFile';
import { ToastHelper } from '../../widgets/ToastHelper';
import { htmlOf } from '../typedText';
import {
  type Asker,
  ask,
  NO_TOPIC,
  refuse,
  SUSPENDED,
  SUSPENDED_FOR_POSTS,
  suspend,
  suspensionIn,
} from './ask';
import { NO_FILE } from './TopicFlows';

const PAUSE = 5000;

type Place = { post_Id: string; topic_Id: string };

async function formOf(file: AttachedFile, { post_Id, topic_Id }: Place, asker: Asker) {
  const form = new FormData();
  form.append('PostId', post_Id);
  form.append('AccountId', String(asker.accountId));
  form.append('TopicId', topic_Id);
  form.append('UserId', asker.forumUserId);
  form.append('FileType', file.fileType);
  form.append('Id', randomUUID());
  const type = getMimeTypeFromExt(getExtFromName(getNameFromPath(file.path)));
  await appendFile(form, 'File', { uri: file.uri, name: file.name, type });
  return form;
}

export const PostFlows = (api: ForumApi) => [
  function* watchUploadPostAttachment() {
    yield* handleEach('FORUM_UPLOAD_POST_ATTACHMENTS_ATTEMPT', function* ({ files, ...place }) {
      const fail = ActionCreators.forumUploadPostAttachmentsFailure;
      const uploaded: ForumPostFile[] = [];
      for (const file of files) {
        const reply = yield* ask({
          send: async (asker) =>
            api.uploadAttachment(await formOf(file, place, asker), asker.token),
          fail,
          asMember: true,
        });
        if (!reply) break;
        if (reply.ok && reply.data === NO_FILE) {
          ToastHelper.showError('Error', 'The uploaded file extension is not supported.');
        } else if (reply.ok && reply.data) uploaded.push({ ...file, id: reply.data });
        else if (reply.status === 404) {
          yield* refuse(fail(NO_TOPIC), NO_TOPIC);
          break;
        } else if (suspensionIn(reply)) {
          yield* suspend(fail(suspensionIn(reply)), SUSPENDED);
          break;
        }
      }
      yield* put(ActionCreators.forumUploadPostAttachmentsSuccess(place.post_Id, uploaded));
      if (files.length === 0) return;
      if (uploaded.length === files.length) {
        ToastHelper.showSuccess('Success', 'Attachments Uploaded.');
      } else {
        ToastHelper.showError('Error', 'Unable to upload some files. Please try again later.');
      }
    });
  },

  function* watchCreatePost() {
    yield* handleEach('FORUM_CREATE_POST_ATTEMPT', function* ({ post, files }) {
      const fail = ActionCreators.forumCreatePostFailure;
      // The draft keeps the id, so that the service never takes it twice: neither now nor when somebody posts it again.
      const getDraft = () => select(StoreSelectors.getForumCommentDraft, post.topic_Id);
      const id = (yield* getDraft()).sentAs ?? randomUUID();
      yield* put(ActionCreators.forumChangeCommentDraft(post.topic_Id, { sentAs: id }));
      const reply = yield* ask({
        send: ({ accountId, forumUserId, forumRoleId, token }) =>
          api.createPost(
            {
              ...post,
              postContent: htmlOf(post.postContent),
              id,
              accountId,
              ipAddress: '',
              inReplyTo: '',
              membershipUser_Id: forumUserId,
              pending: false,
              Role_Id: forumRoleId,
            },
            token,
          ),
        fail,
        lost: 'Unable to create post. Please try again later.',
        pause: PAUSE,
        isWish: true,
        asMember: true,
      });
      if (!reply) return;
      if (reply.ok) {
        if (!reply.data) return yield* refuse(fail());
        const created = { topic_Id: post.topic_Id, ...reply.data };
        // Files that were added meanwhile go along.
        const draft = yield* getDraft();
        const all = draft.sentAs === id ? draft.files : files;
        yield* put(ActionCreators.forumCreatePostSuccess(created, id));
        yield* put(
          ActionCreators.forumUploadPostAttachmentsAttempt(all, created.id, created.topic_Id),
        );
        ToastHelper.showSuccess('Success', 'Post Created.');
        yield* put(ActionCreators.forumGetTopicDetailAttempt(created.topic_Id));
        return;
      }
      const reason = suspensionIn(reply);
      if (reason) yield* suspend(fail(reason), SUSPENDED_FOR_POSTS);
      else if (reply.status === 404) yield* refuse(fail(NO_TOPIC), NO_TOPIC);
      else if (reply.data?.content?.length) {
        yield* put(ActionCreators.forumCreatePostFoundBannedWord(reply.data));
      } else yield* refuse(fail());
    });
  },

  function* watchReportPost() {
    yield* handleEach('FORUM_REPORT_POST_ATTEMPT', function* (action) {
      const { postId, postContent, reason, reportedReason } = action;
      const fail = ActionCreators.forumReportPostFailure;
      const reply = yield* ask({
        send: ({ accountId, forumUserId, token }) =>
          api.reportPost(
            {
              accountId,
              postContent,
              post_Id: postId,
              reason,
              reporter_Id: forumUserId,
              reportedReason,
            },
            token,
          ),
        fail,
        lost: 'Something went wrong. Please try again later.',
        isWish: true,
        asMember: true,
      });
      if (!reply) return;
      if (reply.ok) {
        yield* put(ActionCreators.forumReportPostSuccess(reply.data));
        ToastHelper.showSuccess('Success', 'Post Reported.');
        return;
      }
      const refusal = reply.data?.reason;
      if (reply.status === 400 && refusal) yield* refuse(fail(refusal), refusal);
      else if (suspensionIn(reply)) yield* suspend(fail(refusal), SUSPENDED);
      else if (reply.status === 404) yield* refuse(fail(NO_TOPIC), NO_TOPIC);
      else yield* refuse(fail(), 'Unable to report post. Please try again later.');
    });
  },

  function* watchDeletePost() {
    yield* handleEach('FORUM_DELETE_POST_ATTEMPT', function* ({ postId, topicId }) {
      const fail = ActionCreators.forumDeletePostFailure;
      const reply = yield* ask({
        send: ({ accountId, forumUserId, token }) =>
          api.deletePostByPostId({ postId, accountId, membershipUser_Id: forumUserId }, token),
        fail,
        lost: 'Unable to delete post. Please try again later.',
        isWish: true,
        asMember: true,
      });
      if (!reply) return;
      const reason = suspensionIn(reply);
      if (reply.ok && reply.data) {
        yield* put(ActionCreators.forumDeletePostSuccess(postId));
        ToastHelper.showSuccess('Success', 'Post deleted.');
        yield* put(ActionCreators.forumGetTopicDetailAttempt(topicId));
      } else if (reply.status === 404) {
        const gone = 'Topic or Post no longer exist.';
        yield* refuse(fail(gone), gone);
      } else if (reason) yield* suspend(fail(reason), SUSPENDED_FOR_POSTS);
      else yield* refuse(fail());
    });
  },

  function* watchForumGetPosts() {
    yield* handleLatest('FORUM_GET_TOPIC_POST_ATTEMPT', function* (action) {
      const { topicId, offset, descending } = action;
      const fail = ActionCreators.forumGetTopicPostsFailure;
      const reply = yield* ask({
        send: ({ accountId, take, who }) => {
          const load = descending ? api.getNewestPostsByTopicId : api.getOldestPostsByTopicId;
          return load(topicId, offset, take, accountId, ...who);
        },
        fail,
        lost: 'Unable to fetch Posts. Please try again later.',
        pause: PAUSE,
      });
      if (!reply) return;
      if (reply.ok && (reply.data || reply.status === 204)) {
        yield* put(ActionCreators.forumGetTopicPostsSuccess(reply.data, topicId, offset));
      } else if (reply.status === 404) yield* put(fail(NO_TOPIC));
      // The topic itself is asked for at the same time, and its answer is what the user reads.
      else if (reply.status === 401) yield* put(fail());
      else yield* refuse(fail());
    });
  },
];
