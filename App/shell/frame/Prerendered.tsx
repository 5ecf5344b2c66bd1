import { Activity, type ReactNode } from 'react';

export type PrerenderedProps = {
  isVisible: boolean;
  /**
   * Only for browsers: whether the effects of the hidden page, such as requests, may run already. False if the access
   * token must be renewed first.
   */
  mayRunEffects: boolean;
  children: ReactNode;
};

/** Renders a page in advance. The page's effects, such as requests, run only when the page becomes visible. */
export const Prerendered = ({ isVisible, children }: PrerenderedProps) => (
  <Activity mode={isVisible ? 'visible' : 'hidden'}>{children}</Activity>
);
