import type { ReactNode } from 'react';

// On phones, tests find a control by its `testID`, so these components do nothing. In the browser, they add a label.
export const Identifier: (props: { name: string }) => null = () => null;

export const IdentifiedField = ({ children }: { name?: string; children: ReactNode }) => children;
