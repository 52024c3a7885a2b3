import { Lazy } from '../lazyComponent';
import { useReducedMotion } from '../useReducedMotion';
import { GLITTER_COLORS } from './createSparks';

// The animation's code is loaded with the first burst.
const loadSparks = () => import('./Sparks');

export type GlitterBurstProps = {
  /** Each new value except 0 starts one burst. */
  trigger?: number | string | null;
  count?: number;
  /** Side length of the square around the burst. */
  size?: number;
  colors?: readonly string[];
};

/** Sparks that fly from the centre of the parent. */
export function GlitterBurst({
  trigger = 0,
  count = 14,
  size = 120,
  colors = GLITTER_COLORS,
}: GlitterBurstProps) {
  const reducedMotion = useReducedMotion();
  if (!trigger || reducedMotion) return null;
  return <Lazy key={trigger} load={loadSparks} props={{ count, size, colors }} />;
}
