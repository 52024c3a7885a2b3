import { runWhenIdle } from '../../core/whenIdle';
import { preloadComponent } from '../lazyComponent';
import { LazySheet } from './LazySheet';
import type { SheetProps } from './Sheet';

const load = () => import('./SheetFrame').then(({ SheetFrame }) => ({ default: SheetFrame }));

/**
 * The first screen has no sheets: their frame, and the gestures and springs it needs, follow in idle time. To be called
 * by what stands from the start, since this file runs with the first sheet only.
 */
export const preloadSheetFrame = () => runWhenIdle(() => void preloadComponent(load).catch(() => {}), 4000);

/** What a sheet is drawn in. */
export const LazySheetFrame = (props: SheetProps) => <LazySheet load={load} props={props} />;
