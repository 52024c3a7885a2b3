import { type SlotTable, slot } from '../shell/slots';

/** The sections that features bring to the screens of others, in the order they stand there. */
export const slots: SlotTable = {
  eventTop: [
    slot({
      key: 'atVenue',
      label: 'Touch Down',
      when: ({ userId }) => !!userId,
      load: () => import('../event/sections/AtVenue'),
    }),
  ],
  eventReactions: [
    slot({ key: 'reactions', label: 'Reactions', load: () => import('../event/said/EventReactions') }),
  ],
};
