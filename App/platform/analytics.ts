/** The way out for usage events. No analytics service is linked into the app: a build that has one sends from here. */
export function sendEvent(_name: string, _parameters: Record<string, string>): void {}
