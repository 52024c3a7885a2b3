import { addSlots, type OwnSection, slot } from '../shell/slots';

export { default } from '../profile/ProfileTab';

const hasNights = ({ touchDowns }: OwnSection) => touchDowns > 0;

/** The sections that features bring to the own profile, in the order they stand there. */
addSlots({
  ownProfile: [
    slot({ key: 'tabs', label: 'What is yours', load: () => import('../profile/tabs/ContentTabs') }),
  ],
  profileProgress: [
    slot({ key: 'xp', label: 'XP', load: () => import('../profile/standing/XpProgress') }),
    slot({ key: 'weeks', label: 'Check-in streak', load: () => import('../profile/standing/StreakBadges') }),
    slot({ key: 'weekends', label: 'Weekend streak', load: () => import('../progress/nights/StreakCard') }),
    slot({ key: 'scene', label: 'Your scene', load: () => import('../progress/nights/SceneLevelUpCard') }),
    slot({
      key: 'badges',
      label: 'Achievements',
      load: () => import('../progress/badges/AchievementBadges'),
    }),
    slot({ key: 'week', label: 'Yolv Analytics', load: () => import('../profile/standing/WeekChart') }),
  ],
  profileRecap: [
    slot({
      key: 'year',
      label: 'Your year',
      when: hasNights,
      load: () => import('../progress/nights/WrappedCard'),
    }),
    slot({
      key: 'memories',
      label: 'On this day',
      when: hasNights,
      load: () => import('../progress/nights/MemoriesCard'),
    }),
    slot({
      key: 'passport',
      label: 'Voru Passport',
      when: hasNights,
      load: () => import('../progress/nights/VibePassportCard'),
    }),
  ],
  profileStanding: [
    slot({ key: 'powers', label: 'Your Powers', load: () => import('../profile/standing/UnlockMenuCard') }),
    slot({
      key: 'integrity',
      label: 'Social Integrity',
      load: () => import('../profile/standing/OwnIntegrity'),
    }),
  ],
  profileMore: [
    slot({
      key: 'clubs',
      label: 'Clubs & Awards',
      load: () => import('../sport/clubs/ClubsAndAwardsSection'),
    }),
    slot({ key: 'invite', label: 'Invite Friends', load: () => import('../profile/standing/ReferralCard') }),
    slot({ key: 'coach', label: 'Voru Coach', load: () => import('../profile/standing/VibeCoach') }),
    slot({ key: 'paths', label: 'Pathfinder', load: () => import('../profile/standing/Pathfinder') }),
    slot({
      key: 'tutorials',
      label: 'Tutorials',
      load: () => import('../profile/standing/TutorialsRow'),
    }),
    slot({ key: 'updates', label: 'App Updates', load: () => import('../profile/standing/AppUpdates') }),
  ],
});
