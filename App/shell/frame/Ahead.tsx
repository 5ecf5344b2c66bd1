import { Activity, type ReactNode } from 'react';

export type AheadProps = {
  isShown: boolean;
  /** Whoever is signed in stays so: the page's own requests may go out. */
  mayRun: boolean;
  children: ReactNode;
};

/** What stands ready before it is shown. Nothing of it runs until then. */
export const Ahead = ({ isShown, children }: AheadProps) => (
  <Activity mode={isShown ? 'visible' : 'hidden'}>{children}</Activity>
);
