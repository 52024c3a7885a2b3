import { useEffect, useEffectEvent, useState } from 'react';
import { useLatest } from '../../core/hooks/useLatest';
import { type MapMark, type ScoutFilter, ScoutManager } from '../../data/events/feeds/scoutManager';
import { readListed } from '../../eventkit/reads';
import type { MapView } from '../map/surface';

/** How many layout points a mark takes up. */
const MARK = 56;

/** What stands on the part of the map that is in sight. */
export function useScoutMarks(view: MapView | null, filter: ScoutFilter, userId: string | null) {
  const [marks, setMarks] = useState<MapMark[] | null>(null);
  const [failed, setFailed] = useState(false);
  const start = useLatest();

  const load = async () => {
    if (!view) return;
    const isLatest = start();
    const found = await readListed(
      () => ScoutManager.fetchMarks(view.window, view.scale * MARK, filter),
      (marks) => marks.flatMap(({ event }) => event ?? []),
    );
    if (!isLatest()) return;
    setFailed(!found);
    if (found) setMarks(found);
  };
  const subject = view && JSON.stringify([view.window, filter, userId]);
  const onSubject = useEffectEvent(load);
  useEffect(() => void onSubject(), [subject]);

  return { marks, failed, reload: () => void load() };
}
