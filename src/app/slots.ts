import { isCrowdTime } from '../event/said/crowd';
import { isOff } from '../eventkit/isOff';
import { hasDoor } from '../shell/doors';
import { type SlotTable, slot } from '../shell/slots';

const asked = <T extends object>(given: T) => ({ ...given, isAsked: true });

/** The sections that features bring to the screens of others, in the order they stand there. */
export const slots: SlotTable = {
  eventTop: [
    slot({
      key: 'atVenue',
      label: 'Touch Down',
      when: ({ userId }) => !!userId,
      load: () => import('../event/sections/AtVenue'),
    }),
    slot({ key: 'news', label: 'Live Updates', load: () => import('../eventkit/updates/UpdatesWatch') }),
  ],
  eventFacts: [
    slot({
      key: 'weather',
      label: 'Weather',
      when: ({ isOver }) => !isOver,
      load: () => import('../event/weather/EventWeather'),
    }),
  ],
  eventStarted: [slot({ key: 'recap', label: 'Recap', load: () => import('../event/after/EventRecapCard') })],
  eventAnswer: [
    slot({
      key: 'crowd',
      label: 'Crowd right now',
      when: ({ event, hasStarted }) => isCrowdTime(event, hasStarted),
      load: () => import('../event/said/CrowdMeter'),
    }),
    slot({
      key: 'tiers',
      label: 'VIP Tiers',
      when: ({ event, isOver }) => !!event.rsvp_tiers?.length && !isOver,
      load: () => import('../event/places/EventTiers'),
    }),
    slot({
      key: 'follow',
      label: 'Follow',
      when: ({ userId, rights, isOver }) => !!userId && !rights.isOrganiser && !isOver,
      load: () => import('../event/places/EventFollow'),
    }),
    slot({
      key: 'waitlist',
      label: 'Waitlist',
      when: ({ event, isSoldOut, isOver }) => (isSoldOut || !!event.rsvp_tiers?.length) && !isOver,
      load: () => import('../event/places/EventWaitlist'),
    }),
  ],
  eventReactions: [
    slot({ key: 'reactions', label: 'Reactions', load: () => import('../event/said/EventReactions') }),
  ],
  eventPage: [
    slot({
      key: 'schedule',
      label: 'Schedule',
      when: ({ event }) => !!event.schedule?.length,
      load: () => import('../event/sections/Schedule'),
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
      when: ({ event }) => !isOff(event),
      load: () => import('../event/said/RatingSection'),
    }),
    slot({ key: 'tabs', label: 'Tabs', load: () => import('../event/sections/EventTabs') }),
    slot({ key: 'gallery', label: 'Gallery', load: () => import('../event/there/EventGallery') }),
  ],
  eventInfo: [
    slot({ key: 'updates', label: 'Live Updates', load: () => import('../eventkit/updates/EventUpdates') }),
  ],
  eventCard: [
    slot({
      key: 'there',
      label: 'Who is here',
      when: ({ isAround, userId }) => isAround && !!userId,
      load: () => import('../event/there/AtTheEvent'),
    }),
  ],
  eventCardSection: [
    slot({ key: 'echo', label: 'Echoes', load: () => import('../event/said/EchoSection'), props: asked }),
    slot({
      key: 'gallery',
      label: 'Gallery',
      load: () => import('../event/there/EventGallery'),
      props: asked,
    }),
    slot({
      key: 'pulse',
      label: 'Requests',
      load: () => import('../event/said/PulseScheduleSection'),
      props: asked,
    }),
    slot({ key: 'rate', label: 'Ratings', load: () => import('../event/said/RatingSection'), props: asked }),
  ],
  crewFeed: [
    slot({
      key: 'stories',
      label: 'Stories',
      load: async () => ({ default: (await import('../feed/stories/StoriesRow')).StoriesRow }),
      props: () => ({}),
    }),
    slot({ key: 'crews', label: 'Your crews', load: () => import('../people/crews/CrewHub') }),
  ],
  ownProfile: [
    slot({ key: 'week', label: 'Yolv Analytics', load: () => import('../profile/standing/WeekChart') }),
    slot({ key: 'tabs', label: 'What is yours', load: () => import('../profile/tabs/ContentTabs') }),
  ],
  profileProgress: [
    slot({ key: 'weeks', label: 'Check-in streak', load: () => import('../profile/standing/StreakBadges') }),
  ],
  profileStanding: [
    slot({ key: 'powers', label: 'Your Powers', load: () => import('../profile/standing/UnlockMenuCard') }),
    slot({
      key: 'integrity',
      label: 'Social Integrity',
      load: () => import('../profile/standing/OwnIntegrity'),
    }),
  ],
  profileMore: [
    slot({
      key: 'clubs',
      label: 'Clubs & Awards',
      load: () => import('../profile/clubs/ClubsAndAwardsSection'),
    }),
    slot({ key: 'invite', label: 'Invite Friends', load: () => import('../profile/standing/ReferralCard') }),
    slot({ key: 'coach', label: 'Voru Coach', load: () => import('../profile/standing/VibeCoach') }),
    slot({ key: 'paths', label: 'Pathfinder', load: () => import('../profile/standing/Pathfinder') }),
    slot({
      key: 'tutorials',
      label: 'Tutorials',
      when: () => hasDoor('tutorials'),
      load: () => import('../profile/standing/TutorialsRow'),
    }),
    slot({ key: 'updates', label: 'App Updates', load: () => import('../profile/standing/AppUpdates') }),
  ],
};
