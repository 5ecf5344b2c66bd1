import type { ReactNode } from 'react';

export type NearProps = {
  /** About as much room as the children will take. */
  height: number;
  children: ReactNode;
};

/** Phones draw everything at once. */
export const Near = ({ children }: NearProps) => children;
