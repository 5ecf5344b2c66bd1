import { StyleSheet, Text, View } from 'react-native';
import type { ForumPost } from '../../services/ForumApi';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useSend } from '../../shell/store/hooks';
import { Colors, Look, Metrics } from '../../shell/theme';
import type { ForumTopic, ForumUserInfo } from '../../storage/records';
import { HtmlContent } from '../../widgets/html/HtmlContent';
import type { LinkHandlers } from '../../widgets/html/links';
import { Icon } from '../../widgets/Icon';
import { Touch } from '../../widgets/Touch';
import { textStyles } from '../../widgets/textStyles';
import { isPostByEducator } from '../people/EducatorBadge';
import { fullNameOf, PersonPicture } from '../people/PersonPicture';
import { ForumTopicRow } from './ForumTopicRow';
import { PostFileList } from './PostFileList';
import { MEDIA_TAGS } from './PostItem';
import { UnsentFiles } from './UnsentFiles';

/** At most this many members are shown with their picture. The others are shown as a number, e.g. "+4". */
const MAX_MEMBER_PICTURES = 3;

type TopicHeadProps = {
  topic: ForumTopic;
  firstPost: ForumPost | undefined;
  linkHandlers: LinkHandlers;
  /** Opens the topic's options. Undefined if the user may not write in the forum, because then no option is allowed. */
  onOpenOptions?: () => void;
};

export function TopicHead({ topic, firstPost, linkHandlers, onOpenOptions }: TopicHeadProps) {
  const isAnnouncement = topic.category?.slug === 'Announcements';
  const { users = [], tags = [] } = topic;
  return (
    <>
      <View style={styles.top}>
        <View style={styles.background} />
        <View style={styles.width}>
          <ForumTopicRow
            topic={topic}
            title={fullNameOf(topic.user)}
            isEducator={isPostByEducator(firstPost)}
            showsPeriod
            menu={
              onOpenOptions && (
                <Touch aria-label="Options" onPress={onOpenOptions} style={styles.menu}>
                  <Icon name="ellipsis-vertical" color={Colors.textPrimary} />
                </Touch>
              )
            }
          />
        </View>
      </View>
      <View style={[styles.width, styles.content]}>
        <Text role="heading" aria-level={2} style={textStyles.name}>
          {topic.name}
        </Text>
        {users.length > 0 && !isAnnouncement && <MemberPictures users={users} />}
        {firstPost && (
          <View style={[styles.starter, isPostByEducator(firstPost) && styles.educators]}>
            <HtmlContent
              content={firstPost.postContent}
              ignoredTags={MEDIA_TAGS}
              {...linkHandlers}
            />
            <PostFileList files={firstPost.files ?? []} />
            <UnsentFiles post={firstPost} />
          </View>
        )}
        {tags.length > 0 && (
          <View style={styles.tags}>
            {tags.map(({ tag }) => (
              <Text key={tag} style={styles.tag}>
                {tag}
              </Text>
            ))}
          </View>
        )}
        {!isAnnouncement && (
          <Text role="heading" aria-level={2} style={styles.comments}>
            Comment
          </Text>
        )}
      </View>
    </>
  );
}

function MemberPictures({ users }: { users: ForumUserInfo[] }) {
  const send = useSend();
  const open = () =>
    send(ActionCreators.uiForumUserListModal({ visible: true, title: 'User List', users }));
  return (
    <Touch aria-label={`User List, ${users.length}`} onPress={open} style={styles.faces}>
      {users.slice(0, MAX_MEMBER_PICTURES).map((user) => (
        <View key={user.id} style={styles.face}>
          <PersonPicture person={user} size={32} />
        </View>
      ))}
      {users.length > MAX_MEMBER_PICTURES && (
        <Text style={[styles.face, styles.more]}>+{users.length - MAX_MEMBER_PICTURES}</Text>
      )}
    </Touch>
  );
}

const styles = StyleSheet.create({
  top: { paddingTop: Look.space.xs },
  background: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    height: 52,
    backgroundColor: Colors.forumThemeBlue,
  },
  width: { ...Look.column.read, paddingHorizontal: Metrics.marginHorizontal },
  menu: { position: 'absolute', top: 0, right: 0, borderRadius: Look.radius.round },
  content: { paddingTop: Look.space.m, gap: Look.space.s },
  faces: { alignSelf: 'flex-start', flexDirection: 'row', paddingRight: Look.space.s },
  face: { borderRadius: 18, borderWidth: 2, borderColor: Colors.white, marginRight: -8 },
  more: {
    ...textStyles.small,
    width: 36,
    lineHeight: 32,
    textAlign: 'center',
    fontWeight: '700',
    color: Colors.darkBlue,
    backgroundColor: Look.tintBlue,
  },
  starter: {
    paddingHorizontal: 14,
    paddingVertical: Look.space.m,
    borderRadius: Look.radius.card,
    borderWidth: 1,
    borderColor: Look.dividerColor,
    backgroundColor: Colors.white,
  },
  educators: { backgroundColor: '#DCEEFF', borderColor: '#DCEEFF' },
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  tag: {
    ...textStyles.small,
    color: Colors.darkBlue,
    paddingHorizontal: Look.space.m,
    paddingVertical: Look.space.xs,
    borderRadius: Look.radius.round,
    overflow: 'hidden',
    backgroundColor: Look.tintBlue,
  },
  comments: {
    ...textStyles.title,
    fontWeight: '700',
    paddingVertical: Look.space.s,
    borderTopWidth: 1,
    borderTopColor: Look.dividerColor,
  },
});
