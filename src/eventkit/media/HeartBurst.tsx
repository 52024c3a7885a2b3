import { Late } from '../../ui/lateCode';
import type { HeartProps } from './Heart';

// The first screen needs none before a double tap.
const heart = () => import('./Heart');

/** A heart that springs up in the middle of its parent and fades, once. */
export const HeartBurst = (props: HeartProps) => <Late load={heart} given={props} />;
