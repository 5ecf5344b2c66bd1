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
  const address = Accessors.Sitemap.getImage(map);
  if (!address) return <Text style={styles.missing}>Missing sitemap</Text>;
  return <Map key={address} address={address} {...props} />;
});

function Map({
  address,
  experienceId,
  sessionId,
  sitemapId,
  isFacilitator,
}: SitemapMapProps & { address: string }) {
  const send = useSend();
  const picture = useMapPicture(address);
  const map = useRead(StoreSelectors.getLeSitemap, sitemapId);
  const points = useRead(StoreSelectors.getLePoints);
  const title = useRead(StoreSelectors.getAppNavBarTitle);
  const isOpening = useRead(StoreSelectors.getIsSiteMapOpened);
  const completion = useRead(StoreSelectors.getLeAnswerCompletion);
  const retries = useRetries(experienceId, sessionId);
  const { timerStatus } = useRead(StoreSelectors.getLeTimer, sessionId, experienceId);
  const deadline = useRead(StoreSelectors.getLEDeadlineDate);
  const isLateAllowed = useRead(StoreSelectors.getLEIsAllowLateSubmission);

  const open = (id: number) => {
    if (isOpening) return;
    const link = points[id]?.LinkSitemapId ?? 0;
    send(ActionCreators.sitemapOpen(true));
    send(ActionCreators.uiKarGetLastTab(id, sessionId));
    send(
      link === 0
        ? ActionCreators.navToExperiencePhases(experienceId, sessionId, id, title)
        : ActionCreators.sitemapStackPush(link),
    );
  };

  const firstUnanswered = map?.Points?.find((id) => {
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
        start={points[firstUnanswered ?? map?.Points?.[0] ?? 0]?.MarkerYPos}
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
                showIndicator={retries[id]}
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

/** Returns by point id whether an educator has asked the learner to answer one of the point's questions again. */
function useRetries(leId: number, sessionId: number) {
  const steps = useRead(StoreSelectors.getLeAllStepIdsInLe, leId);
  const comments = useRead(StoreSelectors.getLeCommentsDict)[`${leId}.${sessionId}`];
  return useMemo(() => {
    const questionsToRetry = new Set(
      (comments?.SessionComments ?? [])
        .filter((comment) => comment.Result === 0 && !comment.IsSystemComment)
        .map((comment) => comment.QuestionId),
    );
    return Object.fromEntries(
      Object.entries(steps).map(([point, ids]) => [
        point,
        ids.some((id) => questionsToRetry.has(id)),
      ]),
    );
  }, [steps, comments]);
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  missing: { ...textStyles.text, marginTop: 40, textAlign: 'center' },
  results: { padding: 10 },
});
