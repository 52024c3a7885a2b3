import { feature } from '../../core/settings/features';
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

/** What they are about waits for its launch, and they with it. */
const ABOUT: Record<string, string> = {
  business_intro: 'business',
  campaigns: 'business',
  biz_promotions: 'business',
  contextual_ads: 'business',
  movement_os: 'pathMap',
};
const BUSINESS = 'Biz Hub & Missions';

/** The tutorials about launched features. */
export const tutorialsWith = (isThere: (name: string) => boolean): readonly Tutorial[] =>
  table.filter(({ id }) => isThere(ABOUT[id] ?? ''));

export const TUTORIALS = tutorialsWith(feature);

/** In the order of the tutorial centre. A category that is missing here has no chip there. */
export const TUTORIAL_CATEGORIES = [
  'Tune In',
  'Vuv Uvod & Zuzez',
  'Rovor & Discover',
  'Reels',
  'Lineup & Pings',
  'Social & Connections',
  'Rera Vode & Identity',
  BUSINESS,
  'Event Management',
].filter((name) => name !== BUSINESS || feature('business'));
