import { feature } from '../../core/settings/features';
import table from './tutorials.json';

export interface TutorialStep {
  /** Selects the illustration of the step. */
  visual: string;
  /** Name of a line icon. */
  icon: string;
  title: string;
  /** Line breaks separate paragraphs and list items. */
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

/** Tutorials that are hidden until their feature is launched. */
const REQUIRED_FEATURE: Record<string, string> = {
  business_intro: 'business',
  campaigns: 'business',
  biz_promotions: 'business',
  contextual_ads: 'business',
  movement_os: 'pathMap',
  royal_routes: 'newRoutes',
};
const BUSINESS_CATEGORY = 'Biz Hub & Missions';

/** Returns the tutorials whose feature is enabled. */
export const tutorialsForFeatures = (isAvailable: (name: string) => boolean): readonly Tutorial[] =>
  table.filter(({ id }) => isAvailable(REQUIRED_FEATURE[id] ?? ''));

export const TUTORIALS = tutorialsForFeatures(feature);

/** In display order. Categories that are missing here have no filter chip. */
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
