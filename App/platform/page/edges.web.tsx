import type { ReactNode } from 'react';
import type { Edges } from './edges';

const NONE: Edges = { top: 0, bottom: 0, keyboard: 0 };

/** The browser keeps its window clear by itself. */
export const useEdges = () => NONE;
export const EdgesProvider = ({ children }: { children: ReactNode }) => children;
