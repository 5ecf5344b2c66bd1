import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Colors, Images, Look } from '../../shell/theme';
import { Accessors } from '../../storage/Accessors';
import type { ForumTopic } from '../../storage/records';
import { Card } from '../../widgets/lists/Card';
import { withErrorBoundary } from '../../widgets/lists/withErrorBoundary';
import { OfflineImage } from '../../widgets/OfflineImage';
import { textStyles } from '../../widgets/textStyles';
import { formatDate } from '../dates';
import { Glyph } from '../Glyph';
import { EducatorBadge } from '../people/EducatorBadge';

type ForumTopicRowProps = {
  topic: ForumTopic;
  title?: string;
  isEducator?: boolean;
  /** If true, also shows the topic's start and end date. */
  showsPeriod?: boolean;
  onPress?: () => void;
  /** A button in the top right corner. */
  menu?: ReactNode;
};

const PERIOD_FORMAT = 'dd/MM/yy HH:mm';

/** Returns the number of comments. `numberOfPosts` also counts the topic's first post. */
export const commentCountOf = ({ numberOfPosts = 1 }: ForumTopic) => Math.max(0, numberOfPosts - 1);

/** The card of a topic: in lists, where it opens the topic, and on the topic's page, where it can't be pressed. */
export const ForumTopicRow = withErrorBoundary(function ForumTopicRow({
  topic,
  title = topic.name ?? '',
  isEducator = false,
  showsPeriod = false,
  onPress,
  menu,
}: ForumTopicRowProps) {
  const { category, user, views = 0, startDate, endDate } = topic;
  const isPrivate = category?.slug === 'PrivateTopics';
  const picture = Accessors.ForumTopic.getTopicImage(topic);
  const comments = commentCountOf(topic);
  const editDate = formatDate(topic.editDate);

  const content = (
    <>
      <View style={styles.disc}>
        {picture ? (
          <OfflineImage
            source={{ uri: picture }}
            offlineSource={Images.forum_default_topic_icon}
            offlineSourceResizeMode="center"
            style={styles.picture}
          />
        ) : (
          <Glyph picture={Images.forum_default_topic_icon} size={25} color={Colors.white} />
        )}
      </View>
      <View style={styles.body}>
        <View style={[styles.line, !!menu && styles.besideMenu]}>
          <Glyph
            picture={isPrivate ? Images.forum_icon_private : Images.forum_icon_public_topic}
            size={18}
            color={Colors.forumThemeBlue}
          />
          <View style={styles.names}>
            <Text numberOfLines={1} style={styles.title}>
              {title}
            </Text>
            {isEducator && <EducatorBadge />}
          </View>
        </View>
        <Text numberOfLines={1} style={textStyles.small}>
          {user?.email ?? ''}
        </Text>
        <View style={styles.line}>
          <Glyph picture={Images.forum_eye} name="Views" />
          <Text style={styles.count}>{views}</Text>
          <Glyph picture={Images.forum_comment} name="Comments" />
          <Text style={styles.count}>{comments}</Text>
          <Text style={styles.date}>{editDate}</Text>
        </View>
        {showsPeriod && !!startDate && !!endDate && (
          <Text numberOfLines={2} style={textStyles.small}>
            {formatDate(startDate, PERIOD_FORMAT)} - {formatDate(endDate, PERIOD_FORMAT)}
          </Text>
        )}
      </View>
      {menu}
    </>
  );
  if (!onPress) return <View style={[styles.card, styles.staticCard]}>{content}</View>;
  const label = [
    isPrivate ? `Private: ${title}` : title,
    user?.email,
    `${views} ${views === 1 ? 'view' : 'views'}`,
    `${comments} ${comments === 1 ? 'comment' : 'comments'}`,
    editDate,
  ];
  return (
    <Card onPress={onPress} style={styles.card} aria-label={label.filter(Boolean).join(', ')}>
      {content}
    </Card>
  );
});

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    gap: Look.space.m,
    paddingHorizontal: Look.space.m,
    paddingVertical: 10,
  },
  staticCard: Look.card,
  disc: {
    width: 44,
    height: 44,
    marginTop: 2,
    borderRadius: 22,
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.forumThemeBlue,
  },
  picture: { width: 44, height: 44 },
  body: { flex: 1, minWidth: 0, gap: 3 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  names: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 6 },
  besideMenu: { paddingRight: Look.minTouchSize },
  title: {
    ...textStyles.title,
    fontWeight: '600',
    flexShrink: 1,
    minWidth: 0,
  },
  count: { ...textStyles.small, marginRight: Look.space.s },
  date: { ...textStyles.small, marginLeft: 'auto', color: '#606060' },
});
