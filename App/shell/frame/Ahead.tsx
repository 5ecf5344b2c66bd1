import { Activity, type ReactNode } from 'react';

export type AheadProps = {
  isShown: boolean;
  /** Whether the hidden page may already send requests: only if the access token doesn't have to be renewed first. */
  mayRun: boolean;
  children: ReactNode;
};

/** Renders a page in advance. Its effects, such as requests, run only when it is shown. */
export const Ahead = ({ isShown, children }: AheadProps) => (
  <Activity mode={isShown ? 'visible' : 'hidden'}>{children}</Activity>
);
