import { useEffect, useEffectEvent, useState } from 'react';
import { GeoUtils, type Spot, spotOf } from '../../core/geo';
import { useMinute } from '../../core/hooks/useMinute';
import { tell } from '../../core/tell';
import { interestKey } from '../../core/text/interest';
import { isOver } from '../../data/events/eventHours';
import { kindsOfChip } from '../../data/events/feeds/filedUnder';
import { isOfKind } from '../../data/events/feeds/isOfKind';
import { type ScoutFilter, ScoutManager } from '../../data/events/feeds/scoutManager';
import type { Event } from '../../data/records';
import { haptics } from '../../device/haptics';
import { useBackOnline } from '../../device/network/useBackOnline';
import { LocationService } from '../../device/place/locationService';
import { useViewerPlace } from '../../device/place/viewerPlace';
import { useStanding } from '../../eventkit/eventStore';
import { isOff } from '../../eventkit/isOff';
import { useLiveEvents } from '../../eventkit/liveEvents';
import { openSignIn } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import type { MapState } from '../map/EventsMap';
import { markOf } from '../map/groupMarks';
import { around } from '../map/surface';
import { CITY_WIDE, FIRST_KM, isCityWide, type ScoutCategory } from './scoutChoices';
import { belongs, useScoutList } from './useScoutList';
import { useScoutMarks } from './useScoutMarks';
import { useScoutPlan } from './useScoutPlan';

/** Where the map opens while nobody knows where one is: between Johannesburg and Pretoria. */
const MIDRAND: Spot = { lat: -25.9928, lon: 28.1282 };
/** So little further on, the same events are around. */
const MOVED_KM = 0.3;
const BUSY = 40;

/** Everything the Rovor knows and does. */
export function useScout(map: MapState) {
  const { user, profile } = useAuth();
  const userId = user?.id ?? null;
  const [position, setPosition] = useState<Spot | null>(LocationService.getCached);
  const [activeCategory, setActiveCategory] = useState<ScoutCategory>('All');
  const [chosenKm, setRadius] = useState<number | null>(null);
  const [crewOnly, setCrewOnly] = useState(false);
  const [chosen, setChosen] = useState<Event | null>(null);
  const [pointed, setPointed] = useState<Event | null>(null);

  const here = position ?? spotOf(profile);
  const place = useViewerPlace();
  const from = here ?? place;
  const radiusKm = chosenKm ?? (from ? FIRST_KM : CITY_WIDE);
  // A map reads it when it mounts: the position may have been found since the Rovor opened.
  const first = from ? around(from, 0.1) : around(MIDRAND, 0.12);
  const filter: ScoutFilter = {
    category: activeCategory.toLowerCase(),
    from,
    radiusKm: isCityWide(radiusKm) ? null : radiusKm,
    crewOnly: crewOnly && !!userId,
  };
  const stands = useStanding();
  const list = useScoutList(filter, userId);
  const marks = useScoutMarks(map.view, filter, userId);
  const plan = useScoutPlan(userId);

  const locate = async () => {
    const fix = await LocationService.requestAndGet();
    if (fix)
      setPosition((now) =>
        now && GeoUtils.getDistance(now.lat, now.lon, fix.lat, fix.lon) < MOVED_KM ? now : fix,
      );
    return fix;
  };
  const onOpen = useEffectEvent(async () => {
    const known = here;
    // Whoever has said no is asked again by the map's own button alone.
    if (await LocationService.hasSaidNo()) return;
    const fix = await locate();
    if (fix && !known) map.show(around(fix, 0.1), 800);
  });
  useEffect(() => void onOpen(), []);

  const renew = () => {
    list.reload();
    marks.reload();
  };
  useLiveEvents({
    onPosted(event) {
      if (!belongs(event, filter)) return;
      list.add(event);
      marks.reload();
    },
    onChanged(event) {
      // One of several under a mark can't be taken out here.
      if (isOff(event)) marks.reload();
    },
    onMoved: renew,
    onMissed: renew,
  });
  useBackOnline(() => {
    if (list.state === 'error' || marks.failed) renew();
  });

  const now = useMinute();
  const endWhatIsOver = useEffectEvent(() => {
    const over = list.rows.filter((event) => isOver(event, now));
    for (const { id } of over) list.remove(id);
    if (over.length) marks.reload();
  });
  useEffect(() => endWhatIsOver(), [now]);

  const center = async (span = 0.07) => {
    const fix = await locate();
    if (fix) map.show(around(fix, span));
    else tell('Enable location to sync', 'error');
    return fix;
  };

  // Without a connection the map shows what the list has kept.
  const kept = () =>
    list.rows.flatMap((event) => {
      const spot = spotOf(event);
      return spot ? [markOf(event, spot)] : [];
    });

  return {
    filter,
    here,
    crewOnly: filter.crewOnly,
    userId,
    first,
    list,
    marks: (marks.marks ?? (marks.failed ? kept() : [])).filter(({ event }) => !event || stands(event)),
    marksFailed: marks.failed,
    renew,
    activeCategory,
    setActiveCategory(category: ScoutCategory) {
      setActiveCategory(category);
      // Its card would stand among events of another kind.
      if (chosen && !isOfKind(chosen, kindsOfChip(category.toLowerCase()))) setChosen(null);
    },
    radiusKm,
    /** A radius needs a middle: without one it is asked for first. */
    async setRadiusKm(km: number) {
      const middle = from ?? (isCityWide(km) ? null : await center());
      if (!middle && !isCityWide(km)) return;
      setRadius(km);
      // The whole circle comes into sight.
      if (middle && !isCityWide(km)) map.show(around(middle, (2.2 * km) / 111));
    },
    async center() {
      haptics.heavy();
      if (await center()) tell('Frequency centered', 'success');
    },
    async toggleCrew() {
      haptics.light();
      if (!userId) return void openSignIn();
      if (crewOnly) return setCrewOnly(false);
      const crew = await ScoutManager.fetchPage(
        { category: 'all', from: null, radiusKm: null, crewOnly: true },
        0,
        0,
      );
      if (crew?.total === 0) tell('None of the people you follow has plans yet.');
      else setCrewOnly(true);
    },
    chosen: chosen && stands(chosen) ? chosen : null,
    setChosen,
    pointed,
    setPointed,
    plan,
    lookOf: (event: Event) => ({
      isPlanned: plan.isPlanned(event.id),
      isAutoPlanned:
        !!profile?.interests?.some((interest) => interestKey(interest) === event.category) ||
        event.vibe_count > BUSY,
    }),
  };
}

export type Scout = ReturnType<typeof useScout>;
