/** Called for every usage event. It does nothing, because the app contains no analytics service. */
export function sendEvent(_name: string, _parameters: Record<string, string>): void {}
