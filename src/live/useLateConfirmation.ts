import { useEffect, useEffectEvent } from 'react';

interface PendingSubmission {
  id: string;
  isSending: boolean;
  /** Rows shown on the page. */
  rows: readonly { id: string }[];
}

/**
 * Calls `onArrived` if a form's row turns out to be stored although the response was lost. Sending it again
 * would overwrite votes or seats it has received since.
 */
export function useLateConfirmation({ id, isSending, rows }: PendingSubmission, onArrived: () => void) {
  const hasArrived = !isSending && rows.some((row) => row.id === id);
  const handleArrived = useEffectEvent(onArrived);
  useEffect(() => {
    if (hasArrived) handleArrived();
  }, [hasArrived]);
}
