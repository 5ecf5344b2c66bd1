import { AppConfig } from '../../shell/store/Config';
import type {
  ForumPostFile as FileRecord,
  ForumTopic as TopicRecord,
  ForumUserInfo as UserRecord,
} from '../records';
import { createFieldGetter } from './fields';

/**
 * Returns the full URL of a file. Files keep the names that users gave them, so characters with a special meaning in
 * URLs are escaped.
 */
const toForumUrl = (name: string | undefined) =>
  name && AppConfig.forumAssetUrl + name.replace(/[@#$&+=]|%(?![\da-f]{2})/gi, encodeURIComponent);

const userField = createFieldGetter<UserRecord>();

export const ForumUserInfo = {
  getId: userField('id'),
  getUserName: userField('userName'),
  getFirstName: userField('firstName'),
  getMiddleName: userField('middleName'),
  getLastName: userField('lastName'),
  getEmail: userField('email'),
  getCreateDate: userField('createDate'),
  getLastLoginDate: userField('lastLoginDate'),
  getRoles: userField('roles'),
  getNumOfPosts: userField('numberOfPosts'),
  getNumOfTopics: userField('numberOfTopics'),
};

const topicField = createFieldGetter<TopicRecord>();

export const ForumTopic = {
  getId: topicField('id'),
  getName: topicField('name'),
  getCreateDate: topicField('createDate'),
  getUser: topicField('user'),
  getTags: topicField('tags'),
  getTopicImage: (record: TopicRecord) => record.localTopicImage || toForumUrl(record.topicImage),
};

/** Both functions return the local address of a file that was picked on this device, and the URL of any other file. */
export const ForumPostFile = {
  getFileURI: (file: FileRecord) => file.uri || toForumUrl(file.filename),
  getFilePath: (file: FileRecord) => file.path || toForumUrl(file.filename),
};
