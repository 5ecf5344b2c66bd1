import { memo, useMemo } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Accessors } from '../../storage/Accessors';
import { textStyles } from '../../widgets/textStyles';
import { acceptsAnswers } from '../lessonRules';
import { MapPin } from './MapPin';
import { ResultCards } from './ResultCards';
import { useMapPicture } from './useMapPicture';
import { ZoomablePicture } from './ZoomablePicture';

type SitemapMapProps = {
  experienceId: number;
  sessionId: number;
  sitemapId: number;
  isFacilitator: boolean;
};

const BLUR_RADIUS = 15;

export const SitemapMap = memo((props: SitemapMapProps) => {
  const map = useRead(StoreSelectors.getLeSitemap, props.sitemapId);
  const pictureUrl = Accessors.Sitemap.getImage(map);
  if (!pictureUrl) return <Text style={styles.missing}>Missing sitemap</Text>;
  return <MapWithPins key={pictureUrl} pictureUrl={pictureUrl} {...props} />;
});

function MapWithPins({
  pictureUrl,
  experienceId,
  sessionId,
  sitemapId,
  isFacilitator,
}: SitemapMapProps & { pictureUrl: string }) {
  const send = useSend();
  const picture = useMapPicture(pictureUrl);
  const map = useRead(StoreSelectors.getLeSitemap, sitemapId);
  const points = useRead(StoreSelectors.getLePoints);
  const title = useRead(StoreSelectors.getAppNavBarTitle);
  const isPinOpening = useRead(StoreSelectors.getIsSiteMapOpened);
  const completion = useRead(StoreSelectors.getLeAnswerCompletion);
  const pointsToTryAgain = usePointsToTryAgain(experienceId, sessionId);
  const { timerStatus } = useRead(StoreSelectors.getLeTimer, sessionId, experienceId);
  const deadline = useRead(StoreSelectors.getLEDeadlineDate);
  const isLateAllowed = useRead(StoreSelectors.getLEIsAllowLateSubmission);

  const open = (id: number) => {
    if (isPinOpening) return;
    const linkedMapId = points[id]?.LinkSitemapId ?? 0;
    send(ActionCreators.sitemapOpen(true));
    send(ActionCreators.uiKarGetLastTab(id, sessionId));
    send(
      linkedMapId === 0
        ? ActionCreators.navToExperiencePhases(experienceId, sessionId, id, title)
        : ActionCreators.sitemapStackPush(linkedMapId),
    );
  };

  const firstUnansweredPointId = map?.Points?.find((id) => {
    const { totalQuestions = 0, totalAnswered = 0 } = completion?.[id] ?? {};
    return totalAnswered < totalQuestions;
  });
  const isNotStarted =
    timerStatus === 1 && !isFacilitator && acceptsAnswers(deadline, isLateAllowed);
  return (
    <View style={styles.page}>
      <ResultCards style={styles.results} />
      <ZoomablePicture
        picture={picture}
        blurRadius={isNotStarted ? BLUR_RADIUS : 0}
        initialY={points[firstUnansweredPointId ?? map?.Points?.[0] ?? 0]?.MarkerYPos}
      >
        {(toPixels) =>
          (map?.Points ?? []).map((id) => {
            const point = points[id];
            if (!point) return null;
            const label = Accessors.Point.getLabel(point) ?? '';
            const { totalQuestions = 0, totalAnswered = 0 } = completion?.[id] ?? {};
            const { left, top } = toPixels(point.MarkerXPos ?? 0, point.MarkerYPos ?? 0);
            return (
              <MapPin
                key={id}
                id={id}
                left={left}
                top={top}
                label={label}
                accessibilityLabel={`${label}Pin`}
                sitemapId={point.LinkSitemapId ?? 0}
                showIndicator={pointsToTryAgain[id]}
                answerCompletion={totalQuestions - totalAnswered}
                onPress={open}
              />
            );
          })
        }
      </ZoomablePicture>
    </View>
  );
}

/**
 * Returns for each map point (by its id) whether an educator has asked the learner to answer one of its questions
 * again.
 */
function usePointsToTryAgain(leId: number, sessionId: number) {
  const stepIdsByPoint = useRead(StoreSelectors.getLeAllStepIdsInLe, leId);
  const comments = useRead(StoreSelectors.getLeCommentsDict)[`${leId}.${sessionId}`];
  return useMemo(() => {
    const questionIdsToTryAgain = new Set(
      (comments?.SessionComments ?? [])
        .filter((comment) => comment.Result === 0 && !comment.IsSystemComment)
        .map((comment) => comment.QuestionId),
    );
    return Object.fromEntries(
      Object.entries(stepIdsByPoint).map(([point, ids]) => [
        point,
        ids.some((id) => questionIdsToTryAgain.has(id)),
      ]),
    );
  }, [stepIdsByPoint, comments]);
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  missing: { ...textStyles.text, marginTop: 40, textAlign: 'center' },
  results: { padding: 10 },
});
