export const SPORT_CATEGORIES = new Set(
  'sport football soccer basketball rugby cricket tennis boxing mma athletics swimming cycling golf volleyball netball hockey baseball softball tabletennis badminton squash handball polo equestrian archery judo karate taekwondo kungfu muaythai bjj capoeira kickboxing fencing rowing kayaking marathon triathlon crossfit weightlifting powerlifting gymnastics parkour skateboarding surfing snowboarding skiing icehockey esports_sport sportsday charity_run fun_run'.split(
    ' ',
  ),
);

export const isSportCategory = (category: string | null | undefined) =>
  SPORT_CATEGORIES.has((category ?? '').toLowerCase());
