import { Lazy } from '../lazyComponent';
import { useReducedMotion } from '../useReducedMotion';
import { themeForReaction } from './themeForReaction';

// Nothing rises before somebody has reacted.
const loadRisingEmojis = () => import('./RisingEmojis');

export type ReactionFXProps = {
  reactionKey?: string | null;
  /** Each new value other than 0 fires the effect once. */
  trigger?: number | string | null;
};

/** What a reaction sets off: its own signs rise from the foot of the parent. */
export function ReactionFX({ reactionKey, trigger = 0 }: ReactionFXProps) {
  const still = useReducedMotion();
  if (!trigger || still) return null;
  return <Lazy key={trigger} load={loadRisingEmojis} props={{ theme: themeForReaction(reactionKey) }} />;
}
