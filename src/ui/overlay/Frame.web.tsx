import { useEffect, useEffectEvent } from 'react';
import { tell } from '../../core/tell';
import { fetchPart, useLateCode } from '../lateCode';
import type { SheetProps } from './Sheet';

const load = () => import('./SheetFrame').then(({ SheetFrame }) => ({ default: SheetFrame }));

/** The first screen has no sheets: their frame, and the gestures and springs it needs, follow in idle time. */
const ahead = () => void fetchPart(load).catch(() => {});
if (typeof requestIdleCallback === 'function') requestIdleCallback(ahead, { timeout: 4000 });
else setTimeout(ahead, 2000);

/** What a sheet is drawn in. */
export function Frame(props: SheetProps) {
  const { Part: SheetFrame, failed } = useLateCode(load);
  const giveUp = useEffectEvent(() => {
    tell('This could not be opened. Check your connection and try again.', 'error');
    props.onClose();
  });
  useEffect(() => {
    if (failed) giveUp();
  }, [failed]);
  return SheetFrame && <SheetFrame {...props} />;
}
