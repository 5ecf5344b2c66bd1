import type { ReactNode } from 'react';

export type RenderWhenNearProps = {
  /** Estimated height of the children. This space is reserved until they are rendered. */
  height: number;
  children: ReactNode;
};

/** Renders the children at once. Only the web version waits until they are about to scroll into view. */
export const RenderWhenNear = ({ children }: RenderWhenNearProps) => children;
