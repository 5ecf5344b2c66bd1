import type { ReactNode } from 'react';

// These components do nothing on phones, where tests find a control by its `testID`. In the browser, they add an
// `aria-label` for the tests (see TestId.web.tsx).
export const TestId: (props: { name: string }) => null = () => null;

export const TestIdField = ({ children }: { name?: string; children: ReactNode }) => children;
