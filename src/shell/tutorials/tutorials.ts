export interface TutorialStep {
  /** A name of the line set. */
  icon: string;
  title: string;
  body: string;
  tip?: string;
  /** Picks the step's picture. */
  visual: string;
}

export interface Tutorial {
  id: string;
  title: string;
  category: string;
  /** A name of the line set. */
  icon: string;
  color: string;
  duration: string;
  steps: TutorialStep[];
}

export const TUTORIAL_CATEGORIES = [
  'Tune In',
  'Vuv Uvod & Zuzez',
  'Rovor & Discover',
  'Reels',
  'Lineup & Pings',
  'Social & Connections',
  'Rera Vode & Identity',
  'Biz Hub & Missions',
  'Event Management',
];

export const TUTORIALS: Tutorial[] = [
  {
    id: 'welcome',
    title: 'Welcome to Dav Orozo',
    category: 'Tune In',
    icon: 'zap',
    color: '#00f2ff',
    duration: '2 min',
    steps: [
      {
        icon: 'zap',
        title: 'Your city is calling',
        body: 'Dav Orozo shows you what is on around you, and who is going.',
        visual: 'welcome',
      },
    ],
  },
];
