import { pageOrigin, pageSetting } from './origin';

/** "everything" opens what waits for its launch. The page says so, so that one build serves both. */
const isOpen = (pageSetting('launch') || process.env.EXPO_PUBLIC_LAUNCH) === 'everything';

/** Parts of the app that wait for their launch. */
export const FEATURES: Record<string, boolean> = {
  reelsRail: isOpen,
  business: isOpen,
  // Apple and Google refuse coins that are bought outside their stores, so phone apps have no gifts.
  gifting: isOpen && pageOrigin() !== '',
  pathMap: isOpen,
  crossedPaths: isOpen,
  posterScanner: isOpen,
  /** Finding people by skin tone, hair and body type: special personal information that no screen collects yet. */
  looksFilters: isOpen,
  stories: true,
};

/** On unless the table says otherwise. */
export const feature = (name: string) => FEATURES[name] !== false;

/** Tabs without a place in the tab bar: the feed's bar opens the reels. */
export const HIDDEN_TABS = ['reels'];

/** Hides the wallet, hub and council entries and the services banner. */
export const LAUNCH_MINIMAL = !isOpen;
