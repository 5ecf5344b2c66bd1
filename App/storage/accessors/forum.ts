import { AppConfig } from '../../shell/store/Config';
import type {
  ForumPostFile as FileRecord,
  ForumTopic as TopicRecord,
  ForumUserInfo as UserRecord,
} from '../records';
import { fieldsOf } from './fields';

/** The forum's files are named as their owners named them; only these characters have a meaning in an address. */
const forumAddress = (name: string | undefined) =>
  name && AppConfig.forumAssetUrl + name.replace(/[@#$&+=]|%(?![\da-f]{2})/gi, encodeURIComponent);

const user = fieldsOf<UserRecord>();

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

const topic = fieldsOf<TopicRecord>();

export const ForumTopic = {
  getId: topic('id'),
  getName: topic('name'),
  getCreateDate: topic('createDate'),
  getUser: topic('user'),
  getTags: topic('tags'),
  getTopicImage: (record: TopicRecord) => record.localTopicImage || forumAddress(record.topicImage),
};

/** A file that was picked here is shown from here. */
export const ForumPostFile = {
  getFileURI: (file: FileRecord) => file.uri || forumAddress(file.filename),
  getFilePath: (file: FileRecord) => file.path || forumAddress(file.filename),
};
