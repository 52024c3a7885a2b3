import { useEffect, useEffectEvent, useRef } from 'react';
import type { Thread } from '../thread';

/** So far from the top the next older messages are sent for. */
const LOAD_DISTANCE = 1500;
/** The list has found its place again by then. */
const SCROLL_SETTLE_MS = 150;

/** Older messages come before the reader is at the top, and go on coming for who is faster than they are. */
export function useLoadOlder({ messages, hasOlder, loadOlder }: Thread) {
  const fromTop = useRef(Number.POSITIVE_INFINITY);
  const loadNearTop = () => {
    if (hasOlder && fromTop.current < LOAD_DISTANCE) loadOlder();
  };
  const loadAgain = useEffectEvent(loadNearTop);
  const oldest = messages[0]?.id;
  useEffect(() => {
    const timer = setTimeout(() => loadAgain(), SCROLL_SETTLE_MS);
    return () => clearTimeout(timer);
  }, [oldest]);
  return (offset: number) => {
    fromTop.current = offset;
    loadNearTop();
  };
}
