import { sendEvent } from '../../platform/analytics';

/** Sends usage events that `EventLog` doesn't have. A missing id is sent as -1. */
export const AnalyticsBridge = {
  setGeneralAnalytics(
    event: string,
    firstIdName: string,
    firstId: number | null = -1,
    sessionId: number | null = -1,
    name = '',
    secondIdName = '',
    secondId: number | null = -1,
  ) {
    const ids: Record<string, string> = {
      [firstIdName]: String(firstId ?? -1),
      session_id: String(sessionId ?? -1),
      name,
    };
    if (secondIdName) ids[secondIdName] = String(secondId ?? -1);
    sendEvent(event, ids);
  },
  setNonParameterAnalytics: (event: string) => sendEvent(event, {}),
};
