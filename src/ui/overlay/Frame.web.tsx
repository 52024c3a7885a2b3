import { whenIdle } from '../../core/whenIdle';
import { fetchPart } from '../lateCode';
import { LateSheet } from './LateSheet';
import type { SheetProps } from './Sheet';

const load = () => import('./SheetFrame').then(({ SheetFrame }) => ({ default: SheetFrame }));

/**
 * The first screen has no sheets: their frame, and the gestures and springs it needs, follow in idle time. To be called
 * by what stands from the start, since this file runs with the first sheet only.
 */
export const prepareFrame = () => whenIdle(() => void fetchPart(load).catch(() => {}), 4000);

/** What a sheet is drawn in. */
export const Frame = (props: SheetProps) => <LateSheet load={load} given={props} />;
