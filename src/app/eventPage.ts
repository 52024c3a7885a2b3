import { feature } from '../core/settings/features';
import { adSlotActive } from '../data/business/adSlots';
import { isDoorShut } from '../data/events/eventHours';
import { boardOf } from '../event/said/boards';
import { isCrowdTime } from '../event/said/crowd';
import { isCalledOff, isOff } from '../eventkit/isOff';
import { asksForMore, hasStalls, hasTeams, mayHaveMoments, takesRiders } from '../live/when';
import { ownSlot } from '../shell/ownSlot';
import { addSlots, type EventSection, slot } from '../shell/slots';

export { default } from '../event/EventScreen';

/** As high as the board with one's own lift on it. */
const OWN_LIFT = 208;
/** As high as the author's panel with two rows of tiles, and its bar while the door is open. */
const hostPanelHeight = ({ isDoorOpen }: EventSection) => (isDoorOpen ? 266 : 252);
const lifts = {
  key: 'lifts',
  label: 'Carpool',
  when: ({ event }: EventSection, now: Date) => takesRiders(event, now),
  load: () => import('../live/lifts/CarpoolBoard'),
};

/** Before and after the event the same sections stand in another order. */
type Info = 'eventInfo' | 'eventInfoAfter';

const moments = slot<Info>({
  key: 'moments',
  label: 'Moments',
  when: ({ event }: EventSection, now: Date) => !isOff(event) && mayHaveMoments(event, now),
  load: () => import('../live/moments/EventMomentsSection'),
});
const guests = slot<Info>({
  key: 'guests',
  label: 'Guests',
  load: () => import('../event/sections/GuestList'),
});
const reactions = [
  slot<Info>({
    key: 'reactions',
    label: 'Reactions',
    load: () => import('../event/said/EventReactions'),
  }),
  slot<Info>({
    key: 'prediction',
    label: 'Prediction',
    when: ({ event, isSport }: EventSection) => isSport && !isOff(event),
    load: () => import('../sport/match/MatchPredictionCard'),
  }),
];
const missions = slot<Info>({
  key: 'missions',
  label: 'Ads',
  // "We're here at the Yolv" is said of no night that is off.
  when: ({ event }: EventSection, now: Date) =>
    feature('business') && adSlotActive('eventDetail', now) && !isOff(event),
  load: () => import('../business/missions/tiles/EventContextualAds'),
});
const programme = [
  slot<Info>({
    key: 'schedule',
    label: 'Schedule',
    load: () => import('../live/schedule/EventScheduleSection'),
  }),
  slot<Info, { eventId: string }>({
    key: 'stalls',
    label: 'Vendors',
    when: ({ event }: EventSection) => hasStalls(event),
    load: () => import('../live/stalls/VendorMenuSheet'),
    props: ({ event }) => ({ eventId: event.id }),
  }),
  slot<Info, { eventId: string }>({
    key: 'teams',
    label: 'Leaderboard',
    when: ({ event }: EventSection) => hasTeams(event),
    load: () => import('../live/leaderboard/HackathonLeaderboard'),
    props: ({ event }) => ({ eventId: event.id }),
  }),
];
const wayHome = [
  slot<Info>({
    ...lifts,
    when: (section, now) => section.about !== 'lifts' && lifts.when(section, now),
  }),
  slot<Info>({
    key: 'tamsel',
    label: 'Tamsel Lift Offers',
    when: ({ event }: EventSection, now: Date) => takesRiders(event, now) && !isOff(event),
    load: () => import('../live/lifts/TamselLiftsSection'),
  }),
  slot<Info>({
    key: 'next',
    label: 'Continue the Night',
    when: asksForMore,
    load: () => import('../live/next/ContinueTheNightCard'),
  }),
];
const echoes = slot<Info>({
  key: 'echoes',
  label: 'Echoes',
  load: () => import('../event/said/EchoSection'),
});
const ratings = slot<Info>({
  key: 'ratings',
  label: 'Ratings',
  when: ({ event, rights, hasStarted }: EventSection) =>
    !isOff(event) && hasStarted && !rights.isOrganiser && !rights.hasRole,
  load: () => import('../event/said/RatingSection'),
});
const gallery = slot<Info>({
  key: 'gallery',
  label: 'Gallery',
  load: () => import('../event/there/EventGallery'),
});
const updates = slot<Info>({
  key: 'updates',
  label: 'Live Updates',
  load: () => import('../eventkit/updates/EventUpdates'),
});
const hasJukebox = ({ event }: EventSection) => boardOf(event).type === 'The Jukebox';
const requests = {
  key: 'requests',
  label: 'Requests',
  when: ({ event, isOver }: EventSection) => !isOff(event) && !isOver,
  load: () => import('../event/said/PulseScheduleSection'),
};

/** The sections that features bring to the event page, in the order they stand there. */
addSlots({
  eventTop: [
    // Who is asked for a seat, or whose lift is off, comes for that.
    slot({
      ...lifts,
      when: (section, now) => section.about === 'lifts' && lifts.when(section, now),
      room: OWN_LIFT,
    }),
  ],
  eventHost: [
    slot({
      key: 'host',
      label: 'Your event',
      when: ({ rights }) => rights.isOrganiser,
      load: () => import('../organiser/activity/HostPanel'),
      room: hostPanelHeight,
    }),
  ],
  eventPicture: [
    slot({ key: 'news', label: 'Live Updates', load: () => import('../eventkit/updates/UpdatesWatch') }),
    slot({
      key: 'playing',
      label: 'Now playing',
      when: ({ event, hasStarted, isOver, isSport }) => hasStarted && !isOver && !isSport && !isOff(event),
      load: () => import('../live/NowPlayingBar'),
    }),
  ],
  eventLive: [slot({ key: 'door', label: 'Door count', load: () => import('../live/DoorFigures') })],
  eventRecap: [slot({ key: 'recap', label: 'Recap', load: () => import('../event/after/EventRecapCard') })],
  eventInfo: [
    moments,
    ownSlot('text'),
    ownSlot('tickets'),
    slot({
      key: 'tiers',
      label: 'VIP Tiers',
      when: ({ event }) => !!event.rsvp_tiers?.length && !isOff(event),
      load: () => import('../event/places/EventTiers'),
    }),
    slot({
      key: 'waitlist',
      label: 'Waitlist',
      when: ({ event, userId, capacity, isSoldOut }) =>
        (isSoldOut || !!event.rsvp_tiers?.length || (!!userId && capacity > 0)) && !isOff(event),
      load: () => import('../event/places/EventWaitlist'),
    }),
    slot({
      key: 'crowd',
      label: 'Crowd right now',
      when: ({ event, hasStarted }, now) => isCrowdTime(event, hasStarted, now),
      load: () => import('../event/said/CrowdMeter'),
    }),
    slot({
      key: 'follow',
      label: 'Follow',
      when: ({ userId, rights }) => !!userId && !rights.isOrganiser,
      load: () => import('../event/places/EventFollow'),
    }),
    slot({
      key: 'weather',
      label: 'Weather',
      when: ({ event }) => !isOff(event),
      load: () => import('../event/weather/EventWeather'),
    }),
    ownSlot('headliner'),
    ownSlot('governance'),
    guests,
    ownSlot('passes'),
    missions,
    ...programme,
    ...wayHome,
    ...reactions,
    echoes,
    ratings,
    gallery,
    updates,
    ownSlot('preview'),
  ],
  eventInfoAfter: [
    // Useful for the next hours only.
    ...wayHome,
    gallery,
    moments,
    ratings,
    echoes,
    ownSlot('host'),
    guests,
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
  // Whoever has a seat may be on the way.
  eventHeld: [slot(lifts)],
  eventVendors: [
    slot({ key: 'stalls', label: 'Vendors', load: () => import('../live/stalls/VendorMenuSheet') }),
  ],
  eventManage: [
    slot({
      key: 'team',
      label: 'Team',
      when: ({ event, rights }, now) =>
        !rights.isOrganiser && (rights.isCoHost || (!isCalledOff(event) && !isDoorShut(event, now))),
      load: () => import('../organiser/team/TeamTiles'),
      room: 72,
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
