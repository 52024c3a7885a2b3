import { type SlotTable, slot } from '../shell/slots';

/** The sections that features bring to the screens of others, in the order they stand there. */
export const slots: SlotTable = {
  eventReactions: [
    slot({ key: 'reactions', label: 'Reactions', load: () => import('../event/said/EventReactions') }),
  ],
  eventPage: [slot({ key: 'gallery', label: 'Gallery', load: () => import('../event/there/EventGallery') })],
  eventCard: [
    slot({
      key: 'there',
      label: 'Who is here',
      when: ({ isAround }) => isAround,
      load: () => import('../event/there/AtTheEvent'),
    }),
  ],
  eventCardSection: [
    slot({
      key: 'gallery',
      label: 'Gallery',
      load: () => import('../event/there/EventGallery'),
      props: (given) => ({ ...given, isAsked: true }),
    }),
  ],
};
