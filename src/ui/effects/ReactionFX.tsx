import { Lazy } from '../lazyComponent';
import { useReducedMotion } from '../useReducedMotion';
import { themeForReaction } from './themeForReaction';

// The animation's code is loaded with the first reaction.
const loadRisingEmojis = () => import('./RisingEmojis');

export type ReactionFXProps = {
  reactionKey?: string | null;
  /** Each new value except 0 starts the effect once. */
  trigger?: number | string | null;
};

/** Plays a reaction's effect: its emojis rise from the bottom of the parent. */
export function ReactionFX({ reactionKey, trigger = 0 }: ReactionFXProps) {
  const reducedMotion = useReducedMotion();
  if (!trigger || reducedMotion) return null;
  return <Lazy key={trigger} load={loadRisingEmojis} props={{ theme: themeForReaction(reactionKey) }} />;
}
