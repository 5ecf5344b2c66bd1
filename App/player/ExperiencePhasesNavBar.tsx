import { ActionCreators } from '../shell/store/ActionCreators';
import { useRead, useSend } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { BackButton } from '../widgets/bars/BarButton';
import { NavBar } from '../widgets/bars/NavBar';
import { CourseInfoButton } from './CourseInfoButton';
import { FontSizeControl } from './FontSizeControl';

type Props = { title?: string; id: number; sessionId: number; hasSiteMap?: boolean };

export function ExperiencePhasesNavBar({ title, id, sessionId, hasSiteMap = true }: Props) {
  const send = useSend();
  const lessonTitle = useRead(StoreSelectors.getAppNavBarTitle);

  /** In a lesson without a map, the lesson's page opens this page by itself. So "Back" closes both pages. */
  const goBack = () => {
    send(ActionCreators.navBack());
    if (hasSiteMap) return;
    send(ActionCreators.uiLeSetExitFromNoSiteMap(false));
    send(ActionCreators.navBack());
  };
  return (
    <NavBar
      left={<BackButton onPress={goBack} />}
      title={title || lessonTitle}
      right={
        <>
          <FontSizeControl />
          <CourseInfoButton id={id} sessionId={sessionId} />
        </>
      }
    />
  );
}
