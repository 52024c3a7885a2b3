import { useRef, useState } from 'react';

/**
 * One deed at a time: `const [isSaving, startSaving, endSaving] = useBusy(); if (!startSaving()) return;`. What is drawn
 * comes too late for a second tap that follows at once: it would store everything twice.
 */
export function useBusy() {
  const [isBusy, setBusy] = useState(false);
  const isRunning = useRef(false);
  const start = () => {
    if (isRunning.current) return false;
    isRunning.current = true;
    setBusy(true);
    return true;
  };
  const end = () => {
    isRunning.current = false;
    setBusy(false);
  };
  return [isBusy, start, end] as const;
}
