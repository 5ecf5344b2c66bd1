import { sendEvent } from '../../platform/analytics';
import { getDeviceInfo } from '../../platform/device';

/**
 * Returns only the message (or status) and the type of an error, because its other fields may contain the names and
 * e-mail addresses of users.
 */
function stringError(error: unknown): { message: string; name: string } {
  const fields: Record<string, unknown> = typeof error === 'object' && error ? { ...error } : {};
  const message =
    error instanceof Error ? error.message : (fields.Message ?? fields.status ?? error);
  return {
    message:
      typeof message === 'string' || typeof message === 'number' ? `${message}` : 'Unknown error',
    name: error instanceof Error ? error.name : 'Unknown',
  };
}

/** Sends a usage event, except during development. */
function log(event: string, parameters: Record<string, unknown>) {
  if (__DEV__) return;
  const texts = Object.entries(parameters).map(([key, value]) => [key, String(value)]);
  try {
    sendEvent(event, Object.fromEntries(texts));
  } catch {
    // Ignore the error, because a lost usage event must not interrupt what the user is doing.
  }
}

export const EventLog = {
  stringError,
  logResetPassword: (success: boolean) => log('Reset password', { success }),
  logSignIn: (method: string, success: boolean) => log(method, { success }),
  logSignUp: (method: string, success: boolean) => log(method, { success }),
  logSubmitAnswer: (success: boolean) => log('Submit answer', { success }),
  logAssessmentSubmitAnswer: (success: boolean) => log('Assessment Submit answer', { success }),
  logReflectionSubmitAnswer: (success: boolean) => log('Reflection Submit answer', { success }),
  logViewLE: (leId: number) => log('Learning Experience', { leId }),
  logAttcDocError: (error: string, detail: string) => {
    const { os, model } = getDeviceInfo();
    log('SelectAttcDocIssue', { OS: os, DeviceModel: model, Error: error, Detail: detail });
  },
  logError: (error: unknown) => {
    if (__DEV__) return console.warn(error);
    const { name, message } = stringError(error);
    console.warn(`${name}: ${message}`);
    if (error instanceof Error) log('Warning', { message });
  },
};
