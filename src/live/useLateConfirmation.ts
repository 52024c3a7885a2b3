import { useEffect, useEffectEvent } from 'react';

interface PendingSubmission {
  id: string;
  isSending: boolean;
  /** What stands on the page. */
  rows: readonly { id: string }[];
}

/**
 * For a form that was told that its row isn't stored, though only the answer was lost: sent again with other words, it would
 * take the place of that row, with the votes or seats that others have by now.
 */
export function useLateConfirmation({ id, isSending, rows }: PendingSubmission, onArrived: () => void) {
  const hasArrived = !isSending && rows.some((row) => row.id === id);
  const finish = useEffectEvent(onArrived);
  useEffect(() => {
    if (hasArrived) finish();
  }, [hasArrived]);
}
