import type { ReactNode } from 'react';

// Phones know a control by its `testID`; see the browser's file.
export const Identifier: (props: { name: string }) => null = () => null;

export const IdentifiedField = ({ children }: { name?: string; children: ReactNode }) => children;
