import { useState } from 'react';
import { askConfirm } from '../core/confirm';
import type { Event } from '../data/records';
import { ANSWER_WORDS, type Answer, answer } from '../eventkit/answering';
import { followHost, VIBE_WORDS, vibe } from '../eventkit/deeds';
import { eventStore } from '../eventkit/eventStore';
import { tierOf } from '../eventkit/tiers';

/** A slip of the finger gives up no place in a tier: whoever then comes after all has a plain one. */
async function mayGiveUp(event: Event) {
  const { answer, tier } = eventStore.marks(event.id);
  const held = answer === 'going' && tierOf(event, tier);
  return (
    !held ||
    askConfirm({
      title: 'Not going after all?',
      message: `You give up your place in ${held.name}.`,
      action: 'Give It Up',
    })
  );
}

/** Answering, vibing and following, as the page offers them. */
export function useAnswers(event: Event, userId: string | null, onAnswered: () => void) {
  const [locked, setLocked] = useState(0);
  return {
    async answer(status: Answer) {
      if (status === 'not_going' && !(await mayGiveUp(event))) return;
      const onShown = () => setLocked(Date.now());
      if (await answer(event, userId, status, ANSWER_WORDS.onPage, onShown)) onAnswered();
    },
    vibe: () => void vibe(event.id, userId, VIBE_WORDS.onPage),
    follow: () => void followHost(event.author_id, userId),
    /** When the viewer last locked in here: sparks fly. */
    locked,
  };
}
