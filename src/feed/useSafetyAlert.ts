import { useEffect, useEffectEvent, useState } from 'react';
import { backendClient } from '../core/backend/backendClient';
import { contains } from '../core/backend/filters';
import { isSchemaMiss } from '../core/backend/resilient';
import { useRowFeed } from '../core/backend/useRowFeed';
import { useLatest } from '../core/hooks/useLatest';
import type { Row } from '../data/records';

export type SafetyAlert = Pick<
  Row<'tam_alerts'>,
  'id' | 'title' | 'description' | 'severity' | 'suburb' | 'created_at'
>;

/** The alerts belong to a sister service: where its table is missing nobody asks again. */
let isOffered = true;

/** The newest grave alert of the neighbourhood watch around here; anywhere, when no place is given. */
export function useSafetyAlert(area: string | null | undefined, isReady: boolean) {
  const [alert, setAlert] = useState<SafetyAlert | null>(null);
  const [closed, setClosed] = useState<string | null>(null);
  /** The one that was there at first. */
  const [known, setKnown] = useState<string | null>();
  const [isWatched, setWatched] = useState(false);
  const start = useLatest();

  const load = async () => {
    if (!isOffered) return;
    const isLatest = start();
    const query = backendClient
      .from('tam_alerts')
      .select('id, title, description, severity, suburb, created_at')
      .in('severity', ['critical', 'panic'])
      .eq('status', 'active');
    const { data, error } = await (area?.trim() ? query.ilike('suburb', contains(area.trim())) : query)
      .order('created_at', { ascending: false })
      .limit(1)
      .maybeSingle();
    if (error) isOffered = !(isSchemaMiss(error) || error.code === '42P01');
    if (!isLatest()) return;
    setAlert(data);
    if (!error) setKnown((first) => (first === undefined ? (data?.id ?? null) : first));
    setWatched(!error);
  };
  const onArea = useEffectEvent(load);
  useEffect(() => {
    if (isReady) void onArea();
  }, [isReady, area]);
  useRowFeed(isWatched ? 'tam_alerts_feed' : null, [{ table: 'tam_alerts' }], { reload: load });

  const shown = alert?.id === closed ? null : alert;
  return {
    alert: shown,
    /** It came while the app was open. */
    isNew: !!shown && shown.id !== known,
    dismiss: () => setClosed(alert?.id ?? null),
  };
}
