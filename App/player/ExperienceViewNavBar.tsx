import { ActionCreators } from '../shell/store/ActionCreators';
import { useRead, useSend } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { BackButton } from '../widgets/bars/BarButton';
import { NavBar } from '../widgets/bars/NavBar';
import { CourseInfoButton } from './CourseInfoButton';

type Props = { title?: string; id: number; sessionId: number };

export function ExperienceViewNavBar({ title, id, sessionId }: Props) {
  const send = useSend();
  const openMapIds = useRead(StoreSelectors.getLeStack);
  const lessonTitle = useRead(StoreSelectors.getAppNavBarTitle);
  const isBusy = useRead(StoreSelectors.getLeIsFetching);
  const isFailed = useRead(StoreSelectors.getLeFetchingFailed);

  /** Closes the open map if it was opened from another map. If the lesson's main map is open, closes the page. */
  const goBack = () =>
    send(openMapIds.length > 1 ? ActionCreators.sitemapStackPop() : ActionCreators.navBack());
  return (
    <NavBar
      left={<BackButton onPress={goBack} />}
      title={title || lessonTitle}
      right={<CourseInfoButton id={id} sessionId={sessionId} isBusy={isBusy} isFailed={isFailed} />}
    />
  );
}
