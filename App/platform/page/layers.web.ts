import './page.css';

const CONTROL_SELECTOR = 'input, textarea, select, a[href], [tabindex="0"]';

/** Props for a view behind a dialog: the view stays visible, but ignores mouse, keyboard and screen reader. */
export const inertProps = (isCovered: boolean): object => ({
  inert: isCovered,
  // Some screen readers don't support `inert`.
  'aria-hidden': isCovered,
});

/** Props for a view that doesn't take the focus from another control when the user presses it. */
export const noFocusOnPress: object = {
  onMouseDown: (event: MouseEvent) => event.preventDefault(),
};

/**
 * A control that could not get the focus back when a dialog closed, because another dialog still covers the control.
 */
let controlAwaitingFocus: HTMLElement | undefined;

/** Call it before a dialog opens. Returns a function that gives the focus back to the control that has it now. */
export function rememberFocus(): () => void {
  const control = document.activeElement;
  return () => {
    if (!(control instanceof HTMLElement) || control === document.body) return;
    // If the control's page was closed meanwhile, the focus goes to the control that is still waiting for it.
    const focusTarget = control.isConnected ? control : controlAwaitingFocus;
    focusTarget?.focus();
    controlAwaitingFocus = document.activeElement === focusTarget ? undefined : focusTarget;
  };
}

export function moveFocusInto(layer: unknown) {
  if (!(layer instanceof HTMLElement) || layer.contains(document.activeElement)) return;
  const control = layer.querySelector<HTMLElement>(CONTROL_SELECTOR);
  (control ?? layer).focus();
}

/**
 * Call it when `control` has replaced another control. If the replaced control had the focus, the browser has moved the
 * focus to `document.body`, and this function moves it to `control`.
 */
export function takeOverFocus(control: unknown) {
  if (document.activeElement === document.body) moveFocusInto(control);
}

const closeHandlers: (() => void)[] = [];

/**
 * Calls `close` when the user presses Escape. If several dialogs are open, only the newest one closes. Returns a
 * function that removes the listener.
 */
export function onEscape(close: () => void): () => void {
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.isComposing) return;
    if (event.defaultPrevented || closeHandlers.at(-1) !== close) return;
    event.preventDefault();
    close();
  };
  closeHandlers.push(close);
  // Listens in the capture phase, because React Native Web's text fields stop key events from bubbling up.
  document.addEventListener('keydown', onKeyDown, { capture: true });
  return () => {
    closeHandlers.splice(closeHandlers.indexOf(close), 1);
    document.removeEventListener('keydown', onKeyDown, { capture: true });
  };
}
