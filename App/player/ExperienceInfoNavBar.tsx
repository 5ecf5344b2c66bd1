import { ActionCreators } from '../shell/store/ActionCreators';
import { useRead, useSend } from '../shell/store/hooks';
import type { RootState } from '../shell/store/RootReducer';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { Colors } from '../shell/theme';
import { Accessors } from '../storage/Accessors';
import { BackButton, BarButton } from '../widgets/bars/BarButton';
import { NavBar } from '../widgets/bars/NavBar';
import { Icon } from '../widgets/Icon';

type Props = { title?: string };

/**
 * Only lessons without questions have a "Review" button. In all other lessons, the review dialog opens automatically
 * when the learner has finished.
 */
function hasReviewButton(state: RootState) {
  const le = StoreSelectors.getLe(state, Number(StoreSelectors.getSelectedLe(state)));
  const completionByPoint = StoreSelectors.getLeAnswerCompletion(state);
  return (
    !!le &&
    Accessors.LE.isLearner(le) &&
    !!completionByPoint &&
    Object.values(completionByPoint).every(({ totalQuestions }) => totalQuestions === 0) &&
    !StoreSelectors.getLeHasReviewed(state)
  );
}

export function ExperienceInfoNavBar({ title }: Props) {
  const send = useSend();
  const lessonTitle = useRead(StoreSelectors.getAppNavBarTitle);
  return (
    <NavBar
      left={<BackButton />}
      title={title || lessonTitle}
      right={
        useRead(hasReviewButton) && (
          <BarButton
            label="Review"
            onPress={() => send(ActionCreators.uiLeLibraryShowReviewModal(true))}
          >
            <Icon name="star" size={18} color={Colors.blue} />
          </BarButton>
        )
      }
    />
  );
}
