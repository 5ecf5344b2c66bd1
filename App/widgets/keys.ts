import type { ViewProps } from 'react-native';

type KeyName = 'ArrowLeft' | 'ArrowRight' | 'ArrowUp' | 'ArrowDown' | 'Home' | 'End' | 'Escape';
type KeyEvent = Parameters<NonNullable<ViewProps['onKeyDown']>>[0];

/** Does what is named for the pressed key; others go on to whoever else listens. */
export function onKey(event: KeyEvent, actions: Partial<Record<KeyName, () => void>>) {
  const { key } = event.nativeEvent;
  const action = Object.entries(actions).find(([name]) => name === key)?.[1];
  if (!action) return;
  event.preventDefault();
  event.stopPropagation();
  action();
}
