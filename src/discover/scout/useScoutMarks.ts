import { useEffect, useEffectEvent, useState } from 'react';
import { useLatest } from '../../core/hooks/useLatest';
import { type MapMarker, type ScoutFilter, ScoutManager } from '../../data/events/feeds/scoutManager';
import { readEventList } from '../../eventkit/eventReads';
import type { MapViewport } from '../map/mapSurfaceTypes';

/** Size of a mark in layout points. */
const MARK_SIZE = 56;

/** Returns the marks for the visible part of the map. */
export function useScoutMarks(view: MapViewport | null, filter: ScoutFilter, userId: string | null) {
  const [marks, setMarks] = useState<MapMarker[] | null>(null);
  const [failed, setFailed] = useState(false);
  const start = useLatest();

  const load = async () => {
    if (!view) return;
    const isLatest = start();
    const loadedMarks = await readEventList(
      () => ScoutManager.fetchMarks(view.window, view.scale * MARK_SIZE, filter),
      (marks) => marks.flatMap(({ event }) => event ?? []),
    );
    if (!isLatest()) return;
    setFailed(!loadedMarks);
    if (loadedMarks) setMarks(loadedMarks);
  };
  const subject = view && JSON.stringify([view.window, filter, userId]);
  const onSubjectChange = useEffectEvent(load);
  useEffect(() => void onSubjectChange(), [subject]);

  return { marks, failed, reload: () => void load() };
}
