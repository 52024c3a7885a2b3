import type { ReactNode } from 'react';

/** Browsers load the newest release themselves. */
export const UpdateGate = ({ children }: { children: ReactNode }) => children;
