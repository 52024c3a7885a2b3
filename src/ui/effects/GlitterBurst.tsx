import { Lazy } from '../lazyComponent';
import { useReducedMotion } from '../useReducedMotion';
import { GLITTER_COLORS } from './createSparks';

// Nothing sparks before somebody has tapped.
const loadSparks = () => import('./Sparks');

export type GlitterBurstProps = {
  /** Each new value other than 0 fires one burst. */
  trigger?: number | string | null;
  count?: number;
  /** Side of the square that the burst fills. */
  size?: number;
  colors?: readonly string[];
};

/** Sparks that fly out from the middle of the parent. */
export function GlitterBurst({
  trigger = 0,
  count = 14,
  size = 120,
  colors = GLITTER_COLORS,
}: GlitterBurstProps) {
  const still = useReducedMotion();
  if (!trigger || still) return null;
  return <Lazy key={trigger} load={loadSparks} props={{ count, size, colors }} />;
}
