import { useRef, useState } from 'react';

/**
 * Prevents double submits, because state alone updates too late for a quick second tap:
 * `const [isSaving, startSaving, endSaving] = useBusy(); if (!startSaving()) return;`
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
