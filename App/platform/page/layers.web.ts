import './page.css';

const CONTROLS = 'input, textarea, select, a[href], [tabindex="0"]';

/** For what lies under a dialog: still seen, but out of reach for pointer, keyboard and screen reader. */
export const covered = (isCovered: boolean): object => ({
  inert: isCovered,
  // Not every reader of the page knows the first.
  'aria-hidden': isCovered,
});

/** A press there leaves the focus where it is. */
export const takesNoFocus: object = { onMouseDown: (event: MouseEvent) => event.preventDefault() };

/** Should have got the focus back while a dialog still lay over it. */
let owed: HTMLElement | undefined;

/** Remembers the control that has the focus now; the answer gives it back. */
export function rememberFocus(): () => void {
  const control = document.activeElement;
  return () => {
    if (!(control instanceof HTMLElement) || control === document.body) return;
    // The page of a dialog may go before that.
    const next = control.isConnected ? control : owed;
    next?.focus();
    owed = document.activeElement === next ? undefined : next;
  };
}

export function moveFocusInto(layer: unknown) {
  if (!(layer instanceof HTMLElement) || layer.contains(document.activeElement)) return;
  const control = layer.querySelector<HTMLElement>(CONTROLS);
  (control ?? layer).focus();
}

/** Where the control that had the focus has gone, the one in its place has it now; nobody's is taken away. */
export function keepFocus(place: unknown) {
  if (document.activeElement === document.body) moveFocusInto(place);
}

const closers: (() => void)[] = [];

/** Calls `close` on Escape until the answer is called; only the newest of several is called. */
export function onEscape(close: () => void): () => void {
  const listen = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.isComposing) return;
    if (event.defaultPrevented || closers.at(-1) !== close) return;
    event.preventDefault();
    close();
  };
  closers.push(close);
  // On its way down: the toolkit's text fields keep keys to themselves.
  document.addEventListener('keydown', listen, { capture: true });
  return () => {
    closers.splice(closers.indexOf(close), 1);
    document.removeEventListener('keydown', listen, { capture: true });
  };
}
