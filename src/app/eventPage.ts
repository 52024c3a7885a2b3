import { feature } from '../core/settings/features';
import { adSlotActive } from '../data/business/adSlots';
import { isDoorClosed } from '../data/events/eventHours';
import { isCrowdMeterOpen } from '../event/feedback/crowdVerdict';
import { requestBoardOf } from '../event/feedback/requestBoards';
import { isCalledOff, isEventUnavailable } from '../eventkit/eventAvailability';
import {
  acceptsCarpools,
  canHaveTeamScores,
  canHaveVendors,
  mayHaveMoments,
  suggestsNextStop,
} from '../live/sectionAvailability';
import { ownSlot } from '../shell/ownSlot';
import { addSlots, type EventSlotProps, slot } from '../shell/slots';

export { default } from '../event/EventScreen';

/** Height of the carpool board with the user's own carpool. */
const OWN_CARPOOL_HEIGHT = 208;
/** Returns the height to reserve for the host panel. It is taller while the door is open. */
const hostPanelHeight = ({ isDoorOpen }: EventSlotProps) => (isDoorOpen ? 266 : 252);
const carpoolSection = {
  key: 'lifts',
  label: 'Carpool',
  when: ({ event }: EventSlotProps, now: Date) => acceptsCarpools(event, now),
  load: () => import('../live/carpools/CarpoolBoard'),
};

/** The Info tab shows the same sections in another order after the event. */
type InfoHost = 'eventInfo' | 'eventInfoAfter';

const moments = slot<InfoHost>({
  key: 'moments',
  label: 'Moments',
  when: ({ event }: EventSlotProps, now: Date) => !isEventUnavailable(event) && mayHaveMoments(event, now),
  load: () => import('../live/moments/EventMomentsSection'),
});
const performers = slot<InfoHost>({
  key: 'guests',
  label: 'Guests',
  load: () => import('../event/sections/PerformerList'),
});
const reactions = [
  slot<InfoHost>({
    key: 'reactions',
    label: 'Reactions',
    load: () => import('../event/feedback/EventReactions'),
  }),
  slot<InfoHost>({
    key: 'prediction',
    label: 'Prediction',
    when: ({ event, isSport }: EventSlotProps) => isSport && !isEventUnavailable(event),
    load: () => import('../sport/match/MatchPredictionCard'),
  }),
];
const missions = slot<InfoHost>({
  key: 'missions',
  label: 'Ads',
  // The ad "We're here at the Yolv" would be wrong for a cancelled event.
  when: ({ event }: EventSlotProps, now: Date) =>
    feature('business') && adSlotActive('eventDetail', now) && !isEventUnavailable(event),
  load: () => import('../business/missions/tiles/EventContextualAds'),
});
const programme = [
  slot<InfoHost>({
    key: 'schedule',
    label: 'Schedule',
    load: () => import('../live/schedule/EventScheduleSection'),
  }),
  slot<InfoHost, { eventId: string }>({
    key: 'stalls',
    label: 'Vendors',
    when: ({ event }: EventSlotProps) => canHaveVendors(event),
    load: () => import('../live/vendors/VendorMenuSheet'),
    props: ({ event }) => ({ eventId: event.id }),
  }),
  slot<InfoHost, { eventId: string }>({
    key: 'teams',
    label: 'Leaderboard',
    when: ({ event }: EventSlotProps) => canHaveTeamScores(event),
    load: () => import('../live/leaderboard/HackathonLeaderboard'),
    props: ({ event }) => ({ eventId: event.id }),
  }),
];
const transportHome = [
  slot<InfoHost>({
    ...carpoolSection,
    when: (section, now) => section.targetSection !== 'lifts' && carpoolSection.when(section, now),
  }),
  slot<InfoHost>({
    key: 'tamsel',
    label: 'Tamsel Lift Offers',
    when: ({ event }: EventSlotProps, now: Date) => acceptsCarpools(event, now) && !isEventUnavailable(event),
    load: () => import('../live/carpools/TamselLiftsSection'),
  }),
  slot<InfoHost>({
    key: 'next',
    label: 'Continue the Night',
    when: suggestsNextStop,
    load: () => import('../live/next/ContinueTheNightCard'),
  }),
];
const echoes = slot<InfoHost>({
  key: 'echoes',
  label: 'Echoes',
  load: () => import('../event/feedback/EchoSection'),
});
const ratings = slot<InfoHost>({
  key: 'ratings',
  label: 'Ratings',
  when: ({ event, rights, hasStarted }: EventSlotProps) =>
    !isEventUnavailable(event) && hasStarted && !rights.isOrganiser && !rights.hasRole,
  load: () => import('../event/feedback/RatingSection'),
});
const gallery = slot<InfoHost>({
  key: 'gallery',
  label: 'Gallery',
  load: () => import('../event/presence/EventGallery'),
});
const updates = slot<InfoHost>({
  key: 'updates',
  label: 'Live Updates',
  load: () => import('../eventkit/updates/EventUpdateList'),
});
const hasJukebox = ({ event }: EventSlotProps) => requestBoardOf(event).type === 'The Jukebox';
const requests = {
  key: 'requests',
  label: 'Requests',
  when: ({ event, isOver }: EventSlotProps) => !isEventUnavailable(event) && !isOver,
  load: () => import('../event/feedback/PulseScheduleSection'),
};

/** Registers the sections of the event page, in display order. */
addSlots({
  eventTop: [
    // A carpool notification opens the page with the carpool board at the top.
    slot({
      ...carpoolSection,
      when: (section, now) => section.targetSection === 'lifts' && carpoolSection.when(section, now),
      reservedHeight: OWN_CARPOOL_HEIGHT,
    }),
  ],
  eventHost: [
    slot({
      key: 'host',
      label: 'Your event',
      when: ({ rights }) => rights.isOrganiser,
      load: () => import('../organiser/activity/HostPanel'),
      reservedHeight: hostPanelHeight,
    }),
  ],
  eventPicture: [
    slot({
      key: 'news',
      label: 'Live Updates',
      load: () => import('../eventkit/updates/LatestUpdateBanner'),
    }),
    slot({
      key: 'playing',
      label: 'Now playing',
      when: ({ event, hasStarted, isOver, isSport }) =>
        hasStarted && !isOver && !isSport && !isEventUnavailable(event),
      load: () => import('../live/NowPlayingBar'),
    }),
  ],
  eventLive: [slot({ key: 'door', label: 'Door count', load: () => import('../live/DoorStats') })],
  eventRecap: [slot({ key: 'recap', label: 'Recap', load: () => import('../event/after/EventRecapCard') })],
  eventInfo: [
    moments,
    ownSlot('text'),
    ownSlot('tickets'),
    slot({
      key: 'tiers',
      label: 'VIP Tiers',
      when: ({ event }) => !!event.rsvp_tiers?.length && !isEventUnavailable(event),
      load: () => import('../event/seats/EventTiers'),
    }),
    slot({
      key: 'waitlist',
      label: 'Waitlist',
      when: ({ event, userId, capacity, isSoldOut }) =>
        (isSoldOut || !!event.rsvp_tiers?.length || (!!userId && capacity > 0)) && !isEventUnavailable(event),
      load: () => import('../event/seats/EventWaitlist'),
    }),
    slot({
      key: 'crowd',
      label: 'Crowd right now',
      when: ({ event, hasStarted }, now) => isCrowdMeterOpen(event, hasStarted, now),
      load: () => import('../event/feedback/CrowdMeter'),
    }),
    slot({
      key: 'follow',
      label: 'Follow',
      when: ({ userId, rights }) => !!userId && !rights.isOrganiser,
      load: () => import('../event/seats/EventFollow'),
    }),
    slot({
      key: 'weather',
      label: 'Weather',
      when: ({ event }) => !isEventUnavailable(event),
      load: () => import('../event/weather/EventWeather'),
    }),
    ownSlot('headliner'),
    ownSlot('governance'),
    performers,
    ownSlot('passes'),
    missions,
    ...programme,
    ...transportHome,
    ...reactions,
    echoes,
    ratings,
    gallery,
    updates,
    ownSlot('preview'),
  ],
  eventInfoAfter: [
    // Ways home come first, because guests need them only in the first hours after the event.
    ...transportHome,
    gallery,
    moments,
    ratings,
    echoes,
    ownSlot('host'),
    performers,
    ...programme,
    ...reactions,
    ownSlot('text'),
    ownSlot('facts'),
    ownSlot('headliner'),
    ownSlot('governance'),
    missions,
    ownSlot('preview'),
    ownSlot('tickets'),
    updates,
  ],
  // Passengers may already be on their way when an event is suspended.
  suspendedEvent: [slot(carpoolSection)],
  eventVendors: [
    slot({ key: 'stalls', label: 'Vendors', load: () => import('../live/vendors/VendorMenuSheet') }),
  ],
  eventManage: [
    slot({
      key: 'team',
      label: 'Team',
      when: ({ event, rights }, now) =>
        !rights.isOrganiser && (rights.isCoHost || (!isCalledOff(event) && !isDoorClosed(event, now))),
      load: () => import('../organiser/team/TeamToolTiles'),
      reservedHeight: 72,
    }),
    slot({
      key: 'insights',
      label: 'Poster Insights',
      when: ({ rights }) => rights.isCoHost,
      load: () => import('../organiser/insights/PosterInsightsPanel'),
    }),
    slot({
      key: 'programme',
      label: 'Event Management',
      when: ({ isSport, rights }) => !isSport && rights.isCoHost,
      load: () => import('../organiser/programme/EventManagementPanel'),
    }),
    slot({
      key: 'match',
      label: 'Sport Management',
      when: ({ isSport, rights }) => isSport && rights.isCoHost,
      load: () => import('../sport/match/SportManagementPanel'),
    }),
  ],
  eventPolls: [
    slot({ key: 'polls', label: 'Polls', load: () => import('../live/polls/EventPollSection') }),
    slot({ ...requests, when: (section) => requests.when(section) && !hasJukebox(section) }),
  ],
  eventPlaylist: [
    slot({ key: 'songs', label: 'Playlist', load: () => import('../live/songs/EventPlaylistSection') }),
    slot({ ...requests, when: (section) => requests.when(section) && hasJukebox(section) }),
  ],
});
