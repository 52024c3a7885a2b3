import { Activity, type ReactNode } from 'react';
import { useAppContexts } from '../core/hooks/createAppContext';

/** What rests keeps its place and runs nothing. It comes back in today's colours, prices and names. */
export function Suspendable({ on, children }: { on: boolean; children: ReactNode }) {
  // The compiler would hand React the same element again, and React would not look inside.
  'use no memo';
  useAppContexts();
  return <Activity mode={on ? 'hidden' : 'visible'}>{children}</Activity>;
}
