import table from './tutorials.json';

export interface TutorialStep {
  /** Picks the step's picture. */
  visual: string;
  /** A name of the line set, as are those of the tutorials. */
  icon: string;
  title: string;
  /** Paragraphs and lists, with their own line breaks. */
  body: string;
  tip?: string;
}

export interface Tutorial {
  id: string;
  title: string;
  category: string;
  icon: string;
  color: string;
  duration: string;
  steps: TutorialStep[];
}

/** In the order of the tutorial centre. A category that is missing here has no chip there. */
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

export const TUTORIALS: readonly Tutorial[] = table;
