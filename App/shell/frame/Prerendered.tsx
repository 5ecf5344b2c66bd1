import { Activity, type ReactNode } from 'react';

export type PrerenderedProps = {
  isVisible: boolean;
  /** Whether the hidden page may already send requests: only if the access token doesn't have to be renewed first. */
  mayRunEffects: boolean;
  children: ReactNode;
};

/** Renders a page in advance. Its effects, such as requests, run only when it is shown. */
export const Prerendered = ({ isVisible, children }: PrerenderedProps) => (
  <Activity mode={isVisible ? 'visible' : 'hidden'}>{children}</Activity>
);
