import { type SlotTable, slot } from '../shell/slots';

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
  ],
};
