import { useEffect, useEffectEvent, useState } from 'react';
import { backendClient } from '../../core/backend/backendClient';
import { anyColumnContains } from '../../core/backend/filters';
import { isSchemaMiss } from '../../core/backend/resilient';
import { useRowChanges } from '../../core/backend/useRowChanges';
import { useLatest } from '../../core/hooks/useLatest';
import { setSafetyAlert } from './safetyAlert';

/** The alerts belong to a sister service. If its table is missing, don't request them again. */
let hasAlertTable = true;

/**
 * The alert that existed when the area was first checked. All others are new, even if they arrive behind the
 * app lock, which ends the subscription.
 */
let initialAlert: { area: string | null | undefined; id: string | null } | null = null;

/**
 * Splits "Soweto, Johannesburg", because alerts name only the suburb. Short parts such as "SA" would match
 * other names.
 */
const placesIn = (area: string | null | undefined) =>
  (area ?? '')
    .split(',')
    .map((place) => place.trim())
    .filter((place, index) => (index ? place.length > 3 : place));

/** Reads the newest severe alert for an area, or for the whole country, and subscribes to changes. */
export function useSafetyAlertUpdates(area: string | null | undefined, isReady: boolean) {
  const [isWatched, setWatched] = useState(false);
  const start = useLatest();

  const load = async () => {
    if (!hasAlertTable) return;
    const isLatest = start();
    const query = backendClient
      .from('tam_alerts')
      .select('id, title, description, severity, suburb, created_at')
      .in('severity', ['critical', 'panic'])
      .eq('status', 'active');
    const areaFilters = placesIn(area).map((place) => anyColumnContains(['suburb'], place));
    const { data, error } = await (areaFilters.length ? query.or(areaFilters.join(',')) : query)
      .order('created_at', { ascending: false })
      .limit(1)
      .maybeSingle();
    if (error) hasAlertTable = !(isSchemaMiss(error) || error.code === '42P01');
    if (!isLatest()) return;
    setWatched(hasAlertTable);
    if (error) return;
    const id = data?.id ?? null;
    if (!initialAlert || initialAlert.area !== area) initialAlert = { area, id };
    setSafetyAlert({ alert: data, isNew: id !== initialAlert.id });
  };
  const onArea = useEffectEvent(load);
  useEffect(() => {
    if (isReady) void onArea();
  }, [isReady, area]);
  useRowChanges(isWatched ? 'tam_alerts_feed' : null, [{ table: 'tam_alerts' }], { reload: load });
}
