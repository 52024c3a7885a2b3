import { useState } from 'react';
import type { Event } from '../data/records';
import { answer } from '../eventkit/answer/answering';
import { ANSWER_WORDS, type Answer } from '../eventkit/answer/answers';
import { followHost, VIBE_WORDS, vibe } from '../eventkit/deeds';

/** Answering, vibing and following, as the page offers them. */
export function useAnswers(event: Event, userId: string | null, onAnswered: () => void) {
  const [locked, setLocked] = useState(0);
  return {
    async answer(status: Answer) {
      const onShown = () => setLocked(Date.now());
      if (await answer(event, userId, status, ANSWER_WORDS.onPage, onShown)) onAnswered();
    },
    vibe: () => void vibe(event.id, userId, VIBE_WORDS.onPage),
    follow: () => void followHost(event.author_id, userId),
    /** When the viewer last locked in here: sparks fly. */
    locked,
  };
}
