/**
 * Replaces React Native's `InteractionManager` (`metro.config.js`). Only the old list components use it, and
 * it would enlarge the initial bundle.
 */
export default {
  createInteractionHandle: () => 1,
  clearInteractionHandle() {},
};
