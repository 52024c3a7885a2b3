import { feature } from '../core/settings/features';
import { DAY } from '../core/time/time';
import { adSlotActive } from '../data/business/adSlots';
import { isDoorShut, isOver } from '../data/events/eventHours';
import { isCrowdTime } from '../event/said/crowd';
import { isCalledOff, isOff } from '../eventkit/isOff';
import { asksForMore, hasStalls, hasTeams, takesRiders } from '../live/when';
import { addSlots, type EventSection, slot } from '../shell/slots';

export { default } from '../event/EventScreen';

const door = { key: 'door', label: 'Door', load: () => import('../organiser/door/DoorRow') };
const worksAtDoor = ({ event, rights }: EventSection) => rights.canScan && !isCalledOff(event);

/** As high as the board with one's own lift on it. */
const OWN_LIFT = 208;
const lifts = {
  key: 'lifts',
  label: 'Carpool',
  when: ({ event }: EventSection, now: Date) => takesRiders(event, now),
  load: () => import('../live/lifts/CarpoolBoard'),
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
    slot({ key: 'news', label: 'Live Updates', load: () => import('../eventkit/updates/UpdatesWatch') }),
    // While the queue stands there, nothing has to be looked for.
    slot({ ...door, when: (section) => worksAtDoor(section) && section.isDoorOpen }),
  ],
  eventPicture: [
    slot({
      key: 'playing',
      label: 'Now playing',
      when: ({ event, hasStarted, isOver, isSport }) => hasStarted && !isOver && !isSport && !isOff(event),
      load: () => import('../live/NowPlayingBar'),
    }),
  ],
  eventStarted: [
    slot({
      key: 'live',
      label: 'Live Banner',
      when: ({ event, isOver }) => !isOver && !isOff(event),
      load: () => import('../live/LiveEventBanner'),
    }),
    slot({
      key: 'recap',
      label: 'Recap',
      when: ({ isOver }) => isOver,
      load: () => import('../event/after/EventRecapCard'),
    }),
    slot({
      key: 'moments',
      label: 'Moments',
      // They last a day. Higher up they would push down what is read, as they come late.
      when: ({ event }, now) => !isOff(event) && !isOver(event, new Date(now.getTime() - DAY)),
      load: () => import('../live/moments/EventMomentsSection'),
    }),
  ],
  eventAnswer: [
    slot({
      key: 'tiers',
      label: 'VIP Tiers',
      when: ({ event, isOver }) => !!event.rsvp_tiers?.length && !isOver && !isOff(event),
      load: () => import('../event/places/EventTiers'),
    }),
    slot({
      key: 'waitlist',
      label: 'Waitlist',
      when: ({ event, userId, capacity, isSoldOut, isOver }) =>
        (isSoldOut || !!event.rsvp_tiers?.length || (!!userId && capacity > 0)) && !isOver && !isOff(event),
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
      when: ({ userId, rights, isOver }) => !!userId && !rights.isOrganiser && !isOver,
      load: () => import('../event/places/EventFollow'),
    }),
  ],
  eventFacts: [
    slot({
      key: 'weather',
      label: 'Weather',
      when: ({ event, isOver }) => !isOver && !isOff(event),
      load: () => import('../event/weather/EventWeather'),
    }),
  ],
  eventReactions: [
    slot({ key: 'reactions', label: 'Reactions', load: () => import('../event/said/EventReactions') }),
    slot({
      key: 'prediction',
      label: 'Prediction',
      when: ({ event, isSport }) => isSport && !isOff(event),
      load: () => import('../sport/match/MatchPredictionCard'),
    }),
  ],
  eventPage: [
    slot({
      key: 'missions',
      label: 'Ads',
      // "We're here at the Yolv" is said of no night that is off.
      when: ({ event }, now) => feature('business') && adSlotActive('eventDetail', now) && !isOff(event),
      load: () => import('../business/missions/tiles/EventContextualAds'),
    }),
    slot({
      key: 'schedule',
      label: 'Schedule',
      load: () => import('../live/schedule/EventScheduleSection'),
    }),
    slot({
      key: 'stalls',
      label: 'Vendors',
      when: ({ event }) => hasStalls(event),
      load: () => import('../live/stalls/VendorMenuSheet'),
      props: ({ event }) => ({ eventId: event.id }),
    }),
    slot({
      key: 'teams',
      label: 'Leaderboard',
      when: ({ event }) => hasTeams(event),
      load: () => import('../live/leaderboard/HackathonLeaderboard'),
      props: ({ event }) => ({ eventId: event.id }),
    }),
    slot({ ...lifts, when: (section, now) => section.about !== 'lifts' && lifts.when(section, now) }),
    slot({
      key: 'tamsel',
      label: 'Tamsel Lift Offers',
      when: ({ event }, now) => takesRiders(event, now) && !isOff(event),
      load: () => import('../live/lifts/TamselLiftsSection'),
    }),
    slot({
      key: 'next',
      label: 'Continue the Night',
      when: asksForMore,
      load: () => import('../live/next/ContinueTheNightCard'),
    }),
    slot({
      key: 'requests',
      label: 'Requests',
      when: ({ event, isOver }) => !isOff(event) && !isOver,
      load: () => import('../event/said/PulseScheduleSection'),
    }),
    slot({ key: 'echoes', label: 'Echoes', load: () => import('../event/said/EchoSection') }),
    slot({
      key: 'ratings',
      label: 'Ratings',
      when: ({ event, rights, hasStarted }) =>
        !isOff(event) && hasStarted && !rights.isOrganiser && !rights.hasRole,
      load: () => import('../event/said/RatingSection'),
    }),
    slot({
      ...door,
      when: (section, now) =>
        worksAtDoor(section) &&
        !section.isDoorOpen &&
        (section.rights.isOrganiser || !isDoorShut(section.event, now)),
    }),
    slot({
      key: 'dashboard',
      label: 'Organizer Dashboard',
      when: ({ rights }) => rights.isOrganiser,
      load: () => import('../organiser/activity/OrganizerDashboard'),
    }),
    slot({
      key: 'team',
      label: 'Team',
      when: ({ rights }) => rights.isCoHost,
      load: () => import('../organiser/team/TeamButtons'),
    }),
    slot({ key: 'tabs', label: 'Tabs', load: () => import('../event/sections/EventTabs') }),
    slot({ key: 'gallery', label: 'Gallery', load: () => import('../event/there/EventGallery') }),
  ],
  // Whoever has a seat may be on the way.
  eventHeld: [slot(lifts)],
  eventVendors: [
    slot({ key: 'stalls', label: 'Vendors', load: () => import('../live/stalls/VendorMenuSheet') }),
  ],
  eventInfo: [
    slot({ key: 'updates', label: 'Live Updates', load: () => import('../eventkit/updates/EventUpdates') }),
  ],
  eventManage: [
    slot({
      key: 'insights',
      label: 'Poster Insights',
      load: () => import('../organiser/insights/PosterInsightsPanel'),
    }),
    slot({
      key: 'programme',
      label: 'Event Management',
      when: ({ isSport }) => !isSport,
      load: () => import('../organiser/programme/EventManagementPanel'),
    }),
    slot({
      key: 'match',
      label: 'Sport Management',
      when: ({ isSport }) => isSport,
      load: () => import('../sport/match/SportManagementPanel'),
    }),
  ],
  eventPolls: [slot({ key: 'polls', label: 'Polls', load: () => import('../live/polls/EventPollSection') })],
  eventPlaylist: [
    slot({ key: 'songs', label: 'Playlist', load: () => import('../live/songs/EventPlaylistSection') }),
  ],
});
