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
const REQUIRED_FEATURE: Record<string, string> = {
  business_intro: 'business',
  campaigns: 'business',
  biz_promotions: 'business',
  contextual_ads: 'business',
  movement_os: 'pathMap',
};
const BUSINESS_CATEGORY = 'Biz Hub & Missions';

/** The tutorials about launched features. */
export const tutorialsForFeatures = (isThere: (name: string) => boolean): readonly Tutorial[] =>
  table.filter(({ id }) => isThere(REQUIRED_FEATURE[id] ?? ''));

export const TUTORIALS = tutorialsForFeatures(feature);

/** In the order of the tutorial centre. A category that is missing here has no chip there. */
export const TUTORIAL_CATEGORIES = [
  'Tune In',
  'Vuv Uvod & Zuzez',
  'Rovor & Discover',
  'Reels',
  'Lineup & Pings',
  'Social & Connections',
  'Rera Vode & Identity',
  BUSINESS_CATEGORY,
  'Event Management',
].filter((name) => name !== BUSINESS_CATEGORY || feature('business'));
