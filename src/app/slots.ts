import { isCrowdTime } from '../event/said/crowd';
import { type SlotTable, slot } from '../shell/slots';

const asked = <T extends object>(given: T) => ({ ...given, isAsked: true });

/** The sections that features bring to the screens of others, in the order they stand there. */
export const slots: SlotTable = {
  eventAnswer: [
    slot({
      key: 'crowd',
      label: 'Crowd right now',
      when: ({ event, hasStarted }) => isCrowdTime(event, hasStarted),
      load: () => import('../event/said/CrowdMeter'),
    }),
  ],
  eventReactions: [
    slot({ key: 'reactions', label: 'Reactions', load: () => import('../event/said/EventReactions') }),
  ],
  eventPage: [
    slot({ key: 'requests', label: 'Requests', load: () => import('../event/said/PulseScheduleSection') }),
    slot({ key: 'echoes', label: 'Echoes', load: () => import('../event/said/EchoSection') }),
    slot({ key: 'ratings', label: 'Ratings', load: () => import('../event/said/RatingSection') }),
  ],
  eventCardSection: [
    slot({ key: 'echo', label: 'Echoes', load: () => import('../event/said/EchoSection'), props: asked }),
    slot({
      key: 'pulse',
      label: 'Requests',
      load: () => import('../event/said/PulseScheduleSection'),
      props: asked,
    }),
    slot({ key: 'rate', label: 'Ratings', load: () => import('../event/said/RatingSection'), props: asked }),
  ],
};
