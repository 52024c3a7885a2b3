import { type SlotTable, slot } from '../shell/slots';

/** The sections that features bring to the screens of others, in the order they stand there. */
export const slots: SlotTable = {
  eventFacts: [
    slot({ key: 'weather', label: 'Weather', load: () => import('../event/weather/EventWeather') }),
  ],
  eventStarted: [slot({ key: 'recap', label: 'Recap', load: () => import('../event/after/EventRecapCard') })],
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
    slot({ key: 'tabs', label: 'Tabs', load: () => import('../event/sections/EventTabs') }),
  ],
};
