import { feature } from '../core/settings/features';
import { hasBegun } from '../data/events/eventHours';
import { type SlotTable, slot } from '../shell/slots';

const asked = <T extends object>(given: T) => ({ ...given, isAsked: true });

/**
 * The sections that features bring to the screens of others, in the order they stand there. Those of the event page and
 * of the own profile come with these (`eventPage.ts`, `profilePage.ts`).
 */
export const slots: SlotTable = {
  eventCard: [
    slot({
      key: 'there',
      label: 'Who is here',
      when: ({ event, isAround, userId }) => isAround && (!!userId || !!event.here_count),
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
    slot({
      key: 'rate',
      label: 'Ratings',
      when: ({ event, userId, inTeam }, now) => hasBegun(event, now) && event.author_id !== userId && !inTeam,
      load: () => import('../event/said/RatingSection'),
      props: asked,
    }),
  ],
  explore: [
    slot({
      key: 'question',
      label: 'Community question',
      when: ({ userId }) => !!userId && feature('business'),
      load: () => import('../business/survey/SurveyCard'),
      props: ({ userId }) => ({ userId: userId as string }),
    }),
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
};
