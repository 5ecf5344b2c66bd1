import type { ForumApi } from '../services/ForumApi';
import { type Flow, fork } from '../shell/flows';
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
    const flows = [
      ...KeepFlows,
      ...ListFlows(api),
      ...UserFlows(api),
      ...TopicFlows(api),
      ...PostFlows(api),
      ...ChatFlows(api),
      ...MemberFlows(api),
    ];
    for (const flow of flows) yield* fork(flow);
  };
