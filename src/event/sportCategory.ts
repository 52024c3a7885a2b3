export const EVENT_PAGE_SPORT_KEYS = new Set(
  'sport football soccer basketball rugby cricket tennis boxing mma athletics swimming cycling golf volleyball netball marathon triathlon crossfit weightlifting gymnastics parkour skateboarding surfing esports_sport sportsday charity_run fun_run judo karate taekwondo bjj muaythai kickboxing'.split(
    ' ',
  ),
);

/** Whether an event of this category is played rather than performed. */
export const _isSportCat = (category: string | null | undefined) =>
  EVENT_PAGE_SPORT_KEYS.has((category ?? '').toLowerCase());
