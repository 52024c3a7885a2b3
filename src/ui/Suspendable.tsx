import { Activity, type ReactNode } from 'react';
import { useAppContexts } from '../core/hooks/createAppContext';

/** Hides its content with `<Activity>` while suspended, which keeps the state and stops all effects. */
export function Suspendable({ isSuspended, children }: { isSuspended: boolean; children: ReactNode }) {
  // The React Compiler would return the same element, and React would then skip re-rendering the content.
  'use no memo';
  useAppContexts();
  return <Activity mode={isSuspended ? 'hidden' : 'visible'}>{children}</Activity>;
}
