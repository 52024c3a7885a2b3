import { runWhenIdle } from '../../core/whenIdle';
import { preloadComponent } from '../lazyComponent';
import { LazySheet } from './LazySheet';
import type { SheetProps } from './Sheet';

const load = () => import('./SheetFrame').then(({ SheetFrame }) => ({ default: SheetFrame }));

/**
 * Loads the sheet's code, including gestures and springs, while the browser is idle, since the first screen
 * has no sheets. Called by `OverlayHost`, because this module is otherwise loaded with the first sheet.
 */
export const preloadSheetFrame = () => runWhenIdle(() => void preloadComponent(load).catch(() => {}), 4000);

/** Renders the content and controls of a sheet, loading the code on first use. */
export const LazySheetFrame = (props: SheetProps) => <LazySheet load={load} props={props} />;
