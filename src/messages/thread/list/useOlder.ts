import { useEffect, useEffectEvent, useRef } from 'react';
import type { Thread } from '../thread';

/** So far from the top the next older messages are sent for. */
const AHEAD = 1500;
/** The list has found its place again by then. */
const SETTLED_MS = 150;

/** Older messages come before the reader is at the top, and go on coming for who is faster than they are. */
export function useOlder({ messages, hasOlder, loadOlder }: Thread) {
  const fromTop = useRef(Number.POSITIVE_INFINITY);
  const look = () => {
    if (hasOlder && fromTop.current < AHEAD) loadOlder();
  };
  const lookAgain = useEffectEvent(look);
  const oldest = messages[0]?.id;
  useEffect(() => {
    const timer = setTimeout(() => lookAgain(), SETTLED_MS);
    return () => clearTimeout(timer);
  }, [oldest]);
  return (offset: number) => {
    fromTop.current = offset;
    look();
  };
}
