import { pageOrigin, pageSetting } from './origin';

/**
 * "everything" enables all features that aren't launched yet. A `<meta>` tag can set it too, so that one
 * build serves sites with and without them.
 */
const isOpen = (pageSetting('launch') || process.env.EXPO_PUBLIC_LAUNCH) === 'everything';

/** Switches for features that aren't launched yet. */
export const FEATURES: Record<string, boolean> = {
  reelsRail: isOpen,
  business: isOpen,
  // Apple and Google refuse coins that are bought outside their stores, so phone apps have no gifts.
  gifting: isOpen && pageOrigin() !== '',
  /**
   * To launch it alone, also set `has_path_map` in scripts/live.ts, or no paths are stored. Describe them in
   * public/privacy.html.
   */
  pathMap: isOpen,
  crossedPaths: isOpen,
  /** Routes can't be created yet; the demo data has some. */
  newRoutes: false,
  posterScanner: isOpen,
  /**
   * Search by skin tone, hair and body type. This is special personal information that no screen collects
   * yet.
   */
  looksFilters: isOpen,
  stories: true,
};

/** Returns whether a feature is enabled. Features that are missing in `FEATURES` are. */
export const feature = (name: string) => FEATURES[name] !== false;

/** Tabs without a button in the tab bar. Reels open from the feed. */
export const HIDDEN_TABS = ['reels'];

/** Hides the wallet, hub and council entries and the services banner. */
export const LAUNCH_MINIMAL = !isOpen;
