import { ActionCreators, type AppAction } from '../shell/ActionCreators';
import { call, type Flow, put, select } from '../shell/flows';
import {
  getDeepLink,
  handleAssessmentLink,
  handleLeLink,
  handleOfflineChatLink,
  kindOf,
} from '../shell/navigation/DeepLinks';
import { StoreSelectors } from '../shell/StoreSelectors';
import { openHome } from './Session';

/** The room of everybody nearby has a tab of its own. */
const BROADCAST = 'BROADCAST';
const BROADCAST_TAB = 1;

/** What opens the page of a link; nothing for a link that cannot be read. */
function* pageOf(link: string): Flow<AppAction[]> {
  const { navStartExperiencePhases, navStartExperienceView, navStartPlanner } = ActionCreators;
  const kind = kindOf(link);
  const lesson = kind === 'le' && handleLeLink(link);
  if (lesson) {
    const { leId, sessionId, pointId, phaseId } = lesson;
    return [
      pointId && phaseId
        ? navStartExperiencePhases(leId, sessionId, pointId, phaseId)
        : navStartExperienceView(leId, sessionId),
    ];
  }
  const plan = kind === 'plan' && handleAssessmentLink(link);
  if (plan) {
    const { assessmentId, sessionId, sessionUserType, sessionUserId } = plan;
    return [
      (yield* select(StoreSelectors.getAssessmentsLoaded))
        ? ActionCreators.navStartPlannerAssessment(
            assessmentId,
            sessionId,
            sessionUserType,
            sessionUserId,
          )
        : navStartPlanner(),
    ];
  }
  const chat = kind === 'offlineChat' && handleOfflineChatLink(link);
  if (!chat) return [];
  return chat.groupId === BROADCAST
    ? [ActionCreators.uiChatsSetTabIndex(BROADCAST_TAB), ActionCreators.navStartChatroom()]
    : [ActionCreators.navStartPmChatScreen(chat.groupId, chat.username)];
}

/** The page of the link that the user came by, else the role's own. */
export function* openFirstPage(): Flow {
  const link = yield* call(getDeepLink);
  const page = link ? yield* pageOf(link) : [];
  for (const action of page) yield* put(action);
  if (!page.length) yield* openHome();
}
