import { useEffect, useState } from 'react';
import type { Answer } from '../eventkit/answer/answers';
import { heldAnswers } from '../eventkit/answer/heldAnswers';

/** The answer that was given without a connection, and waits for one. It is looked up once the app runs. */
export function useHeldAnswer(eventId: string, userId: string | null) {
  const [held, setHeld] = useState<Answer>();
  useEffect(() => {
    if (!userId) return;
    const look = () => setHeld(heldAnswers.all().find(({ id }) => id === eventId)?.status);
    heldAnswers.open(userId);
    look();
    return heldAnswers.watch(look);
  }, [eventId, userId]);
  return held;
}
