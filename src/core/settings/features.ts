/** Parts of the app that wait for their launch. */
export const FEATURES: Record<string, boolean> = {
  reelsRail: false,
  business: false,
  gifting: false,
  pathMap: false,
  crossedPaths: false,
  stories: true,
};

/** On unless the table says otherwise. */
export const feature = (name: string) => FEATURES[name] !== false;

/** Tabs left out of the navigator. */
export const HIDDEN_TABS = ['reels'];

/** Hides the wallet, hub and council entries and the services banner. */
export const LAUNCH_MINIMAL = true;
