import { feature } from '../core/settings/features';
import { hasBegun } from '../data/events/eventHours';
import { type SlotTable, slot } from '../shell/slots';

const openedByUser = <T extends object>(props: T) => ({ ...props, isAsked: true });

/**
 * Sections that features add to other screens, in display order. `eventPage.ts` and `profilePage.ts` register
 * those of the event page and the profile.
 */
export const slots: SlotTable = {
  eventCard: [
    slot({
      key: 'there',
      label: 'Who is here',
      when: ({ event, isAround, userId }) => isAround && (!!userId || !!event.here_count),
      load: () => import('../event/presence/EventPresence'),
    }),
  ],
  eventCardSection: [
    slot({
      key: 'echo',
      label: 'Echoes',
      load: () => import('../event/feedback/EchoSection'),
      props: openedByUser,
    }),
    slot({
      key: 'gallery',
      label: 'Gallery',
      load: () => import('../event/presence/EventGallery'),
      props: openedByUser,
    }),
    slot({
      key: 'pulse',
      label: 'Requests',
      load: () => import('../event/feedback/PulseScheduleSection'),
      props: openedByUser,
    }),
    slot({
      key: 'rate',
      label: 'Ratings',
      when: ({ event, userId, inTeam }, now) => hasBegun(event, now) && event.author_id !== userId && !inTeam,
      load: () => import('../event/feedback/RatingSection'),
      props: openedByUser,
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
