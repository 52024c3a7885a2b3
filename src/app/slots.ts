import { type SlotTable, slot } from '../shell/slots';

const asked = <T extends object>(given: T) => ({ ...given, isAsked: true });

/** The sections that features bring to the screens of others, in the order they stand there. */
export const slots: SlotTable = {
  eventTop: [
    slot({ key: 'news', label: 'Live Updates', load: () => import('../event/updates/UpdatesWatch') }),
  ],
  eventAnswer: [
    slot({
      key: 'tiers',
      label: 'VIP Tiers',
      when: ({ event }) => !!event.rsvp_tiers?.length,
      load: () => import('../event/places/EventTiers'),
    }),
    slot({
      key: 'follow',
      label: 'Follow',
      when: ({ userId, rights }) => !!userId && !rights.isOrganiser,
      load: () => import('../event/places/EventFollow'),
    }),
    slot({
      key: 'waitlist',
      label: 'Waitlist',
      when: ({ event, isSoldOut }) => isSoldOut || !!event.rsvp_tiers?.length,
      load: () => import('../event/places/EventWaitlist'),
    }),
  ],
  eventReactions: [
    slot({ key: 'reactions', label: 'Reactions', load: () => import('../event/said/EventReactions') }),
  ],
  eventPage: [
    slot({ key: 'updates', label: 'Live Updates', load: () => import('../event/updates/EventUpdates') }),
    slot({ key: 'gallery', label: 'Gallery', load: () => import('../event/there/EventGallery') }),
  ],
  eventCard: [
    slot({
      key: 'there',
      label: 'Who is here',
      when: ({ isAround }) => isAround,
      load: () => import('../event/there/AtTheEvent'),
    }),
  ],
  eventCardSection: [
    slot({ key: 'gallery', label: 'Gallery', load: () => import('../event/there/EventGallery'), props: asked }),
  ],
};
