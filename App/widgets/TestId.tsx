import type { ReactNode } from 'react';

// On phones, tests find a control by its `testID`, so these components do nothing. In the browser, they add a label.
export const TestId: (props: { name: string }) => null = () => null;

export const TestIdField = ({ children }: { name?: string; children: ReactNode }) => children;
