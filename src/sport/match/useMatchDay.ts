/*
 * Runs three separate reads for one event, its teams, fixtures and table, and returns them with
 * one reload that repeats all three. Event broadcasts call that same reload, so a live change
 * refreshes what every tab shows.
 */
import { useRead } from '../../data/kit/useRead';
import type { Event } from '../../data/records';
import { MatchManager } from '../../data/sport/matches';
import { TableManager } from '../../data/sport/sportData';
import { sportMeta, sportOf } from '../../data/sport/sportRegistry';
import { TeamManager } from '../../data/sport/teams';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';

/** Loads the data that all tabs of a match day share, with live updates. */
export function useMatchDay(event: Event) {
  const { id } = event;
  const sport = sportOf(event);
  const teams = useRead(id, () => TeamManager.list(id));
  const fixtures = useRead(id, () => MatchManager.listFixtures(id));
  // A null table becomes undefined here, so the value of this read is a table or undefined.
  const table = useRead(id, async () => (await TableManager.get(id, null, true)) ?? undefined);
  const reload = () => {
    teams.reload();
    fixtures.reload();
    table.reload();
  };
  useEventBroadcasts(id, 'match', reload);
  return { event, sport, meta: sportMeta(sport), teams, fixtures, table, reload };
}

export type MatchDayState = ReturnType<typeof useMatchDay>;
export interface MatchDayTabProps {
  day: MatchDayState;
}
