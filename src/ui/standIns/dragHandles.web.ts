/**
 * Stands in for the toolkit's queue of work that waits until a drag is over (`metro.config.js`): only its older lists
 * put rows off until then, and the queue would come along with the first screen.
 */
export default {
  createInteractionHandle: () => 1,
  clearInteractionHandle() {},
};
