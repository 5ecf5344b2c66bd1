import type { ViewProps } from 'react-native';

type KeyName = 'ArrowLeft' | 'ArrowRight' | 'ArrowUp' | 'ArrowDown' | 'Home' | 'End' | 'Escape';
type KeyEvent = Parameters<NonNullable<ViewProps['onKeyDown']>>[0];

/**
 * Runs the action for the pressed key and stops the event. Events of keys without an action go on to the parent views
 * and the browser.
 */
export function handleKey(event: KeyEvent, actions: Partial<Record<KeyName, () => void>>) {
  const { key } = event.nativeEvent;
  const action = Object.entries(actions).find(([name]) => name === key)?.[1];
  if (!action) return;
  event.preventDefault();
  event.stopPropagation();
  action();
}
