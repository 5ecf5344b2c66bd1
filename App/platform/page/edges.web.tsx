import type { ReactNode } from 'react';
import type { Edges } from './edges';

const NONE: Edges = { top: 0, bottom: 0, keyboard: 0 };

/** Always 0: the browser itself keeps the page clear of bars and the keyboard. */
export const useEdges = () => NONE;
export const EdgesProvider = ({ children }: { children: ReactNode }) => children;
