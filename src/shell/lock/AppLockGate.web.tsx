import type { ReactNode } from 'react';

/** Browsers have no app lock. */
export const AppLockGate = ({ children }: { children: ReactNode; lockedContent?: ReactNode }) => children;
