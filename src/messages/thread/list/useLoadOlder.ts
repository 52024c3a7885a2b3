import { useEffect, useEffectEvent, useRef } from 'react';
import type { Thread } from '../thread';

/** Distance from the top at which older messages are loaded. */
const LOAD_DISTANCE = 1500;
/** Time in which the list restores its scroll position after loading older messages. */
const SCROLL_SETTLE_MS = 150;

/** Loads older messages before the user reaches the top, and continues during fast scrolling. */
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
