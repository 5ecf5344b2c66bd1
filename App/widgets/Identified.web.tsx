// In a browser automation finds controls by their labels: theirs stands beside the one that people hear.
import type { CSSProperties, ReactNode } from 'react';

const OVER: CSSProperties = { position: 'absolute', inset: 0, pointerEvents: 'none' };
const AROUND: CSSProperties = { display: 'flex', flex: 1, minWidth: 0 };

/** Lies over a button, which takes its presses. */
export const Identifier = ({ name }: { name: string }) => (
  <div aria-hidden aria-label={name} style={OVER} />
);

/** Stands round a text field, which takes what is typed there. */
export const IdentifiedField = ({ name, children }: { name?: string; children: ReactNode }) =>
  name ? (
    <label aria-label={name} style={AROUND}>
      {children}
    </label>
  ) : (
    children
  );
