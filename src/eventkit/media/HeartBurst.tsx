import { Lazy } from '../../ui/lazyComponent';
import type { HeartAnimationProps } from './HeartAnimation';

// The first screen needs none before a double tap.
const loadHeart = () => import('./HeartAnimation');

/** A heart that springs up in the middle of its parent and fades, once. */
export const HeartBurst = (props: HeartAnimationProps) => <Lazy load={loadHeart} props={props} />;
