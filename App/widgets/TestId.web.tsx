// In the browser, automated tests find controls by `aria-label`. So the test id is put on an extra element, and the
// control itself keeps its accessible name.
import type { CSSProperties, ReactNode } from 'react';

const OVERLAY_STYLE: CSSProperties = { position: 'absolute', inset: 0, pointerEvents: 'none' };
const WRAPPER_STYLE: CSSProperties = { display: 'flex', flex: 1, minWidth: 0 };

/** Invisible element with the test id, on top of a button. Presses go through it to the button. */
export const TestId = ({ name }: { name: string }) => (
  <div aria-hidden aria-label={name} style={OVERLAY_STYLE} />
);

/** Wraps a text field in a `label` with the test id: text that a test types into the label ends up in the field. */
export const TestIdField = ({ name, children }: { name?: string; children: ReactNode }) =>
  name ? (
    <label aria-label={name} style={WRAPPER_STYLE}>
      {children}
    </label>
  ) : (
    children
  );
