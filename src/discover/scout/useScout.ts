import { useEffect, useEffectEvent, useState } from 'react';
import { GeoUtils, type LatLon, latLonOf } from '../../core/geo';
import { useMinute } from '../../core/hooks/useMinute';
import { categoryOfInterest } from '../../core/text/interest';
import { showToast } from '../../core/toast';
import { isOver } from '../../data/events/eventHours';
import { categoriesOfChip } from '../../data/events/feeds/categoryAliases';
import { matchesCategories } from '../../data/events/feeds/matchesCategories';
import { type ScoutFilter, ScoutManager } from '../../data/events/feeds/scoutManager';
import type { Event } from '../../data/records';
import { haptics } from '../../device/haptics';
import { useWhenOnline } from '../../device/network/useWhenOnline';
import { LocationService } from '../../device/place/locationService';
import { useViewerLocation } from '../../device/place/viewerLocation';
import { isEventUnavailable } from '../../eventkit/eventAvailability';
import { useIsEventListed } from '../../eventkit/eventStore';
import { useLiveEvents } from '../../eventkit/liveEvents';
import { openSignIn } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { toMapMark } from '../map/clusterMarks';
import type { EventsMapState } from '../map/EventsMap';
import { boundsAround } from '../map/mapSurfaceTypes';
import { CITY_WIDE_KM, DEFAULT_RADIUS_KM, isCityWide, type ScoutCategory } from './scoutOptions';
import { matchesScoutFilter, useScoutList } from './useScoutList';
import { useScoutMarks } from './useScoutMarks';
import { useScoutPlan } from './useScoutPlan';

/** Initial map position if the viewer's is unknown: between Johannesburg and Pretoria. */
const DEFAULT_POSITION: LatLon = { lat: -25.9928, lon: 28.1282 };
/** Smaller movements don't change the events nearby. */
const MIN_MOVE_KM = 0.3;
const MIN_BUSY_VIBES = 40;

/** Returns the state and actions of the Scout. */
export function useScout(map: EventsMapState) {
  const { user, profile } = useAuth();
  const userId = user?.id ?? null;
  const [position, setPosition] = useState<LatLon | null>(LocationService.getCached);
  const [activeCategory, setActiveCategory] = useState<ScoutCategory>('All');
  const [chosenKm, setChosenKm] = useState<number | null>(null);
  const [crewOnly, setCrewOnly] = useState(false);
  const [selectedEvent, setSelectedEvent] = useState<Event | null>(null);
  const [hoveredEvent, setHoveredEvent] = useState<Event | null>(null);

  const ownPosition = position ?? latLonOf(profile);
  const viewerPosition = useViewerLocation();
  const from = ownPosition ?? viewerPosition;
  const radiusKm = chosenKm ?? (from ? DEFAULT_RADIUS_KM : CITY_WIDE_KM);
  // The map reads this only on mount, when the position may already be known.
  const initialWindow = from ? boundsAround(from, 0.1) : boundsAround(DEFAULT_POSITION, 0.12);
  const filter: ScoutFilter = {
    category: activeCategory.toLowerCase(),
    from,
    radiusKm: isCityWide(radiusKm) ? null : radiusKm,
    crewOnly: crewOnly && !!userId,
  };
  const isListed = useIsEventListed();
  const list = useScoutList(filter, userId);
  const marks = useScoutMarks(map.view, filter, userId);
  const plan = useScoutPlan(userId);

  const locate = async () => {
    const currentPosition = await LocationService.requestAndGet();
    if (currentPosition)
      setPosition((now) =>
        now && GeoUtils.getDistance(now.lat, now.lon, currentPosition.lat, currentPosition.lon) < MIN_MOVE_KM
          ? now
          : currentPosition,
      );
    return currentPosition;
  };
  const onOpen = useEffectEvent(async () => {
    const hadPosition = ownPosition;
    // After a refusal, only the map's location button requests the permission again.
    if (await LocationService.hasRefused()) return;
    const currentPosition = await locate();
    if (currentPosition && !hadPosition) map.show(boundsAround(currentPosition, 0.1), 800);
  });
  useEffect(() => void onOpen(), []);

  const refresh = () => {
    list.reload();
    marks.reload();
  };
  useLiveEvents({
    onPosted(event) {
      if (!matchesScoutFilter(event, filter)) return;
      list.add(event);
      marks.reload();
    },
    onChanged(event) {
      // A single event can't be removed from a group, so reload the marks.
      if (isEventUnavailable(event)) marks.reload();
    },
    onMoved: refresh,
    onMissed: refresh,
  });
  useWhenOnline(() => {
    if (list.state === 'error' || marks.failed) refresh();
  });

  const now = useMinute();
  const removeEndedEvents = useEffectEvent(() => {
    const endedEvents = list.rows.filter((event) => isOver(event, now));
    for (const { id } of endedEvents) list.remove(id);
    if (endedEvents.length) marks.reload();
  });
  useEffect(() => removeEndedEvents(), [now]);

  const center = async (windowSize = 0.07) => {
    const currentPosition = await locate();
    if (currentPosition) map.show(boundsAround(currentPosition, windowSize));
    else showToast('Enable location to sync', 'error');
    return currentPosition;
  };

  // Offline, the map shows the events cached by the list.
  const cachedMarks = () =>
    list.rows.flatMap((event) => {
      const spot = latLonOf(event);
      return spot ? [toMapMark(event, spot)] : [];
    });

  return {
    filter,
    ownPosition,
    crewOnly: filter.crewOnly,
    userId,
    initialWindow,
    list,
    marks: (marks.marks ?? (marks.failed ? cachedMarks() : [])).filter(
      ({ event }) => !event || isListed(event),
    ),
    marksFailed: marks.failed,
    refresh,
    activeCategory,
    setActiveCategory(category: ScoutCategory) {
      setActiveCategory(category);
      // Close the selected event's card if it doesn't match the new category.
      if (selectedEvent && !matchesCategories(selectedEvent, categoriesOfChip(category.toLowerCase())))
        setSelectedEvent(null);
    },
    radiusKm,
    /** Sets the radius. Requests the position first if it is unknown. */
    async setRadiusKm(km: number) {
      const centerPosition = from ?? (isCityWide(km) ? null : await center());
      if (!centerPosition && !isCityWide(km)) return;
      setChosenKm(km);
      // Zoom so that the whole circle is visible.
      if (centerPosition && !isCityWide(km)) map.show(boundsAround(centerPosition, (2.2 * km) / 111));
    },
    async center() {
      haptics.heavy();
      if (await center()) showToast('Frequency centered', 'success');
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
      if (crew?.total === 0) showToast('None of the people you follow has plans yet.');
      else setCrewOnly(true);
    },
    selectedEvent: selectedEvent && isListed(selectedEvent) ? selectedEvent : null,
    setSelectedEvent,
    hoveredEvent,
    setHoveredEvent,
    plan,
    pinPropsOf: (event: Event) => ({
      isPlanned: plan.isPlanned(event.id),
      isAutoPlanned:
        !!profile?.interests?.some((interest) => categoryOfInterest(interest) === event.category) ||
        event.vibe_count > MIN_BUSY_VIBES,
    }),
  };
}

export type ScoutState = ReturnType<typeof useScout>;
