import { Lazy } from '../../ui/lazyComponent';
import type { HeartAnimationProps } from './HeartAnimation';

// Lazy: it is only needed after a double tap.
const loadHeart = () => import('./HeartAnimation');

/** Plays a heart animation once in the center of the parent. */
export const HeartBurst = (props: HeartAnimationProps) => <Lazy load={loadHeart} props={props} />;
