import { addSlots, type ProfileSlotProps, slot } from '../shell/slots';

export { default } from '../profile/ProfileTab';

const hasTouchDowns = ({ touchDowns }: ProfileSlotProps) => touchDowns > 0;

/** Registers the sections of the user's own profile, in display order. */
addSlots({
  ownProfile: [
    slot({ key: 'tabs', label: 'What is yours', load: () => import('../profile/tabs/ContentTabs') }),
  ],
  profileProgress: [
    slot({ key: 'xp', label: 'XP', load: () => import('../profile/sections/XpProgress') }),
    slot({ key: 'weeks', label: 'Check-in streak', load: () => import('../profile/sections/StreakBadges') }),
    slot({ key: 'weekends', label: 'Weekend streak', load: () => import('../progress/nights/StreakCard') }),
    slot({ key: 'scene', label: 'Your scene', load: () => import('../progress/nights/SceneLevelUpCard') }),
    slot({
      key: 'badges',
      label: 'Achievements',
      load: () => import('../progress/badges/AchievementBadges'),
    }),
    slot({ key: 'week', label: 'Yolv Analytics', load: () => import('../profile/sections/HostWeekChart') }),
  ],
  profileRecap: [
    slot({
      key: 'year',
      label: 'Your year',
      when: hasTouchDowns,
      load: () => import('../progress/nights/WrappedCard'),
    }),
    slot({
      key: 'memories',
      label: 'On this day',
      when: hasTouchDowns,
      load: () => import('../progress/nights/MemoriesCard'),
    }),
    slot({
      key: 'passport',
      label: 'Voru Passport',
      when: hasTouchDowns,
      load: () => import('../progress/nights/VibePassportCard'),
    }),
  ],
  profileStanding: [
    slot({ key: 'powers', label: 'Your Powers', load: () => import('../profile/sections/UnlockMenuCard') }),
    slot({
      key: 'integrity',
      label: 'Social Integrity',
      load: () => import('../profile/sections/OwnIntegrityBadge'),
    }),
  ],
  profileMore: [
    slot({
      key: 'clubs',
      label: 'Clubs & Awards',
      load: () => import('../sport/clubs/ClubsAndAwardsSection'),
    }),
    slot({ key: 'invite', label: 'Invite Friends', load: () => import('../profile/sections/ReferralCard') }),
    slot({ key: 'coach', label: 'Voru Coach', load: () => import('../profile/sections/VibeCoach') }),
    slot({ key: 'paths', label: 'Pathfinder', load: () => import('../profile/sections/PathfinderBadges') }),
    slot({
      key: 'tutorials',
      label: 'Tutorials',
      load: () => import('../profile/sections/TutorialsRow'),
    }),
    slot({ key: 'updates', label: 'App Updates', load: () => import('../profile/sections/AppUpdates') }),
  ],
});
