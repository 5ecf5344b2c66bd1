import type { ForumApi } from '../services/ForumApi';
import { type Flow, forEachVisit, fork } from '../shell/store/flows';
import { ChatFlows } from './flows/ChatFlows';
import { KeepFlows } from './flows/KeepFlows';
import { ListFlows } from './flows/ListFlows';
import { MemberFlows } from './flows/MemberFlows';
import { PostFlows } from './flows/PostFlows';
import { TopicFlows } from './flows/TopicFlows';
import { UserFlows } from './flows/UserFlows';

/** All that works with the forum service. */
export const ForumFlows = (api: ForumApi) =>
  function* rootSaga(): Flow {
    for (const flow of KeepFlows) yield* fork(flow);
    yield* forEachVisit([
      ...ListFlows(api),
      ...UserFlows(api),
      ...TopicFlows(api),
      ...PostFlows(api),
      ...ChatFlows(api),
      ...MemberFlows(api),
    ])();
  };
