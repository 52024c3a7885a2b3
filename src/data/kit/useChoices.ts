import { type TapOptions, useTaps } from './useTaps';

/** Votes for each option, and the viewer's own one. */
export interface ChoiceCounts {
  totals: Record<string, number>;
  choice: string | null;
}

/** Shown when a vote got no response. */
export const UNCONFIRMED_VOTE = 'Your vote may not count yet';

/** Moves the viewer's vote to another option; null removes it. */
function moveVote<Q extends ChoiceCounts>(question: Q, choice: string | null): Q {
  const totals = { ...question.totals };
  if (question.choice !== null) totals[question.choice] = Math.max(0, (totals[question.choice] ?? 0) - 1);
  if (choice !== null) totals[choice] = (totals[choice] ?? 0) + 1;
  return { ...question, totals, choice };
}

/** Manages questions with one changeable answer per user. `read` returns the questions by key. */
export function useChoices<Q extends ChoiceCounts>(
  options: Pick<TapOptions<Record<string, Q>, string | null>, 'subject' | 'read' | 'write' | 'message'>,
) {
  const { state, data, reload, withTaps, applyUpdate, tap } = useTaps<Record<string, Q>, string | null>({
    ...options,
    valueIn: (questions, key) => questions[key]?.choice,
    withValue: (questions, key, choice) =>
      questions[key] ? { ...questions, [key]: moveVote(questions[key], choice) } : questions,
    unconfirmedMessage: UNCONFIRMED_VOTE,
  });
  const questions = data && withTaps(data);
  return {
    state,
    /** Undefined until the questions are loaded. */
    questions,
    reload,
    applyUpdate,
    /** Stores a choice; null removes it. Returns whether it was stored. */
    choose: (key: string, choice: string | null) => tap(key, choice, questions?.[key]?.choice ?? null),
  };
}
