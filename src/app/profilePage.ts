import { hasDoor } from '../shell/doors';
import { addSlots, slot } from '../shell/slots';

export { default } from '../profile/ProfileTab';

/** The sections that features bring to the own profile, in the order they stand there. */
addSlots({
  ownProfile: [
    slot({ key: 'week', label: 'Yolv Analytics', load: () => import('../profile/standing/WeekChart') }),
    slot({ key: 'tabs', label: 'What is yours', load: () => import('../profile/tabs/ContentTabs') }),
  ],
  profileProgress: [
    slot({ key: 'weeks', label: 'Check-in streak', load: () => import('../profile/standing/StreakBadges') }),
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
      load: () => import('../profile/clubs/ClubsAndAwardsSection'),
    }),
    slot({ key: 'invite', label: 'Invite Friends', load: () => import('../profile/standing/ReferralCard') }),
    slot({ key: 'coach', label: 'Voru Coach', load: () => import('../profile/standing/VibeCoach') }),
    slot({ key: 'paths', label: 'Pathfinder', load: () => import('../profile/standing/Pathfinder') }),
    slot({
      key: 'tutorials',
      label: 'Tutorials',
      when: () => hasDoor('tutorials'),
      load: () => import('../profile/standing/TutorialsRow'),
    }),
    slot({ key: 'updates', label: 'App Updates', load: () => import('../profile/standing/AppUpdates') }),
  ],
});
