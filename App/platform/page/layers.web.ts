import './page.css';

const CONTROLS = 'input, textarea, select, a[href], [tabindex="0"]';

/** For whatever a dialog covers: it stays visible, but can't be reached by mouse, keyboard or screen reader. */
export const inertProps = (isCovered: boolean): object => ({
  inert: isCovered,
  // Some screen readers don't support `inert`.
  'aria-hidden': isCovered,
});

/** For a view that must not take the focus from another control when it is pressed. */
export const noFocusOnPress: object = {
  onMouseDown: (event: MouseEvent) => event.preventDefault(),
};

/** The control that could not get the focus back yet, because another dialog still covers it. */
let awaitingFocus: HTMLElement | undefined;

/** Returns a function that gives the focus back to the control that has it now. */
export function rememberFocus(): () => void {
  const control = document.activeElement;
  return () => {
    if (!(control instanceof HTMLElement) || control === document.body) return;
    // The control is gone if its page was closed meanwhile. Then the focus goes to the one that still waits for it.
    const next = control.isConnected ? control : awaitingFocus;
    next?.focus();
    awaitingFocus = document.activeElement === next ? undefined : next;
  };
}

export function moveFocusInto(layer: unknown) {
  if (!(layer instanceof HTMLElement) || layer.contains(document.activeElement)) return;
  const control = layer.querySelector<HTMLElement>(CONTROLS);
  (control ?? layer).focus();
}

/** For a control that replaces another one: it takes over the focus if the other one had it. */
export function takeOverFocus(replacement: unknown) {
  if (document.activeElement === document.body) moveFocusInto(replacement);
}

const closeHandlers: (() => void)[] = [];

/** Calls `close` when Escape is pressed. If there are several, only the newest. Returns a function that ends this. */
export function onEscape(close: () => void): () => void {
  const listen = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.isComposing) return;
    if (event.defaultPrevented || closeHandlers.at(-1) !== close) return;
    event.preventDefault();
    close();
  };
  closeHandlers.push(close);
  // In the capture phase, because React Native Web's text fields stop key events from bubbling up.
  document.addEventListener('keydown', listen, { capture: true });
  return () => {
    closeHandlers.splice(closeHandlers.indexOf(close), 1);
    document.removeEventListener('keydown', listen, { capture: true });
  };
}
