import type { ReactNode } from 'react';

/** A browser asks nobody for a finger or a face: whoever opened the device sees the app. */
export const AppLockGate = ({ children }: { children: ReactNode; whileLocked?: ReactNode }) => children;
