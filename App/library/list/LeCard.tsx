import { format } from 'date-fns/format';
import { memo } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { canHover } from '../../platform/page/gestures';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Colors, Look } from '../../shell/theme';
import { Accessors } from '../../storage/Accessors';
import type { Le, LeComments } from '../../storage/records';
import { readLessonDate } from '../../storage/serverDate';
import { Icon } from '../../widgets/Icon';
import { LeCardCover } from '../../widgets/LeCardCover';
import { Card } from '../../widgets/lists/Card';
import { useScreenReaderActions } from '../../widgets/lists/SwipeRow';
import { withErrorBoundary } from '../../widgets/lists/withErrorBoundary';
import { Ring } from '../../widgets/Ring';
import { textStyles } from '../../widgets/textStyles';

type LeCardProps = {
  course: Le;
  onPress?: (leId: number, sessionId: number) => unknown;
  accessibilityLabel?: string;
};

const { LE } = Accessors;
/** The design's red is too light for text on white, so this is a darker shade. */
const DUE_DATE_COLOR = '#D92B2C';

function subjectText(le: Le) {
  const syllabus = LE.getSyllabus(le);
  const subject = LE.getSubject(le);
  return [
    subject && `${subject}, `,
    LE.getGrade(le),
    syllabus && syllabus !== 'N/A' && `(${syllabus})`,
  ]
    .filter(Boolean)
    .join('');
}

function dueText({ DeadlineDate }: Le) {
  const date = readLessonDate(DeadlineDate);
  return date && `Due ${format(new Date(date.getTime()), 'dd.MM.yyyy')}`;
}

/** Counts the answers that an educator has returned for correction. */
const countReturnedAnswers = (comments: LeComments | undefined) =>
  (comments?.SessionComments ?? []).filter(
    ({ Result, IsSystemComment }) => Result === 0 && !IsSystemComment,
  ).length;

export const LeCard = withErrorBoundary(
  memo(({ course, onPress, accessibilityLabel }: LeCardProps) => {
    const send = useSend();
    const id = LE.getId(course);
    const sessionId = course.SessionId ?? 0;
    const isGuest = useRead(StoreSelectors.getAuthGuestStatus);
    const isSelecting = useRead(StoreSelectors.getUiSelectDownload);
    const isSelected = useRead((state) =>
      StoreSelectors.getLeSelectedToDownload(state).some(
        (le) => le.id === id && le.sessionId === sessionId,
      ),
    );
    const returnedAnswerCount = useRead((state) =>
      countReturnedAnswers(StoreSelectors.getLeCommentsDict(state)[`${id}.${sessionId}`]),
    );

    const press = () => {
      if (!isSelecting) void onPress?.(id, sessionId);
      else if (isSelected) send(ActionCreators.leRemoveSelectedLE(id, sessionId));
      else send(ActionCreators.leAddSelectedLE(id, sessionId, course.isOffline ?? false));
    };

    const subject = subjectText(course);
    const duration = `Duration: ${LE.getDuration(course)}`;
    const percent = Math.floor(course.Completion ?? 0);
    const due = dueText(course);
    const session = sessionId > 0 ? course.SessionName : undefined;
    const labelParts = [
      LE.getName(course),
      subject,
      duration,
      percent > 0 && `${percent}% done`,
      due,
      session,
      returnedAnswerCount > 0 &&
        `${returnedAnswerCount} ${returnedAnswerCount === 1 ? 'answer' : 'answers'} to look at again`,
      !isGuest && course.isCurrentlyDownloading && 'downloading',
      !isGuest && course.isOffline && 'on this device',
    ];

    return (
      <View accessibilityLabel={accessibilityLabel} style={styles.cell}>
        <Card
          {...useScreenReaderActions()}
          aria-label={labelParts.filter(Boolean).join(', ')}
          role={isSelecting ? 'checkbox' : 'button'}
          aria-checked={isSelecting ? isSelected : undefined}
          onPress={press}
          style={styles.card}
        >
          <LeCardCover
            coverImage={LE.getCoverImage(course)}
            availableOffline={course.isOffline}
            downloading={course.isCurrentlyDownloading ? 1 : 0}
            isGuestLogin={isGuest}
            notificationCount={returnedAnswerCount}
            isSelecting={isSelecting}
            isSelected={isSelected}
          />
          <View style={styles.facts}>
            <Text
              numberOfLines={2}
              style={[textStyles.title, !canHover && styles.besideMenuButton]}
            >
              {LE.getName(course)}
            </Text>
            <View style={styles.middle}>
              <View style={styles.lines}>
                {subject !== '' && (
                  <Text numberOfLines={2} style={textStyles.small}>
                    {subject}
                  </Text>
                )}
                <Text style={textStyles.small}>{duration}</Text>
              </View>
              {(course.Completion ?? 0) > 0 && (
                <View style={styles.ring}>
                  <Ring size={RING_SIZE} progress={(course.Completion ?? 0) / 100}>
                    <Text maxFontSizeMultiplier={1} style={styles.percent}>
                      {percent}%
                    </Text>
                  </Ring>
                </View>
              )}
            </View>
            {(due || session) && (
              <View style={styles.foot}>
                {!!due && (
                  <Text numberOfLines={1} style={styles.due}>
                    {due}
                  </Text>
                )}
                {!!session && (
                  <View style={styles.session}>
                    <View style={styles.star}>
                      <Icon name="star" size={10} color={Colors.white} fill={Colors.white} />
                    </View>
                    <Text numberOfLines={1} style={styles.sessionName}>
                      {session}
                    </Text>
                  </View>
                )}
              </View>
            )}
          </View>
        </Card>
      </View>
    );
  }),
);

const RING_SIZE = 36;
/** Moves the progress ring down, so that it doesn't overlap the menu button in the card's corner. */
const RING_OFFSET = 5;

const styles = StyleSheet.create({
  cell: { flexGrow: 1 },
  card: { flexGrow: 1, flexDirection: 'row', padding: Look.space.s, gap: Look.space.m },
  facts: { flex: 1, minWidth: 0, gap: Look.space.xs },
  middle: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Look.space.s,
    // Reserves space for the progress ring, which appears later: otherwise, the text beside it would jump.
    minHeight: RING_SIZE + RING_OFFSET,
    marginRight: 4,
  },
  ring: { top: RING_OFFSET, marginBottom: RING_OFFSET },
  lines: { flex: 1, minWidth: 0 },
  besideMenuButton: { marginRight: 28 },
  percent: { fontSize: 9.5, lineHeight: 12, fontWeight: '700', color: Colors.textPrimary },
  foot: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: Look.space.s,
    marginTop: 'auto',
    marginRight: 4,
  },
  due: { ...textStyles.small, flexShrink: 0, fontWeight: '700', color: DUE_DATE_COLOR },
  session: {
    flexShrink: 1,
    minWidth: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    marginLeft: 'auto',
  },
  star: {
    width: 16,
    height: 16,
    borderRadius: 8,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.blue,
  },
  sessionName: { ...textStyles.small, color: Colors.textPrimary, flexShrink: 1 },
});
