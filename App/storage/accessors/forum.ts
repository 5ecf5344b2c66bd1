import { AppConfig } from '../../shell/store/Config';
import type {
  ForumPostFile as FileRecord,
  ForumTopic as TopicRecord,
  ForumUserInfo as UserRecord,
} from '../records';
import { createFieldGetter } from './fields';

/** The forum's server keeps the users' file names. Only characters that have a meaning in a URL must be escaped. */
const forumAddress = (name: string | undefined) =>
  name && AppConfig.forumAssetUrl + name.replace(/[@#$&+=]|%(?![\da-f]{2})/gi, encodeURIComponent);

const user = createFieldGetter<UserRecord>();

export const ForumUserInfo = {
  getId: user('id'),
  getUserName: user('userName'),
  getFirstName: user('firstName'),
  getMiddleName: user('middleName'),
  getLastName: user('lastName'),
  getEmail: user('email'),
  getCreateDate: user('createDate'),
  getLastLoginDate: user('lastLoginDate'),
  getRoles: user('roles'),
  getNumOfPosts: user('numberOfPosts'),
  getNumOfTopics: user('numberOfTopics'),
};

const topic = createFieldGetter<TopicRecord>();

export const ForumTopic = {
  getId: topic('id'),
  getName: topic('name'),
  getCreateDate: topic('createDate'),
  getUser: topic('user'),
  getTags: topic('tags'),
  getTopicImage: (record: TopicRecord) => record.localTopicImage || forumAddress(record.topicImage),
};

/** For a file that was picked on this device, both functions return its local address. */
export const ForumPostFile = {
  getFileURI: (file: FileRecord) => file.uri || forumAddress(file.filename),
  getFilePath: (file: FileRecord) => file.path || forumAddress(file.filename),
};
