/*
 * Plays haptic feedback through expo-haptics, which is imported when feedback is first requested.
 * Both exported objects go through the same helpers, which swallow errors, so a failed import or
 * call never rejects.
 */
import type { ImpactFeedbackStyle, NotificationFeedbackType } from 'expo-haptics';

const loadHaptics = () => import('expo-haptics');

/**
 * Awaits the feedback inside the try, since a rejection of a promise that was merely started would
 * escape the catch.
 */
const ignoreErrors = async (feedback: () => Promise<unknown>) => {
  try {
    await feedback();
  } catch {}
};

const impact = (style: keyof typeof ImpactFeedbackStyle) =>
  ignoreErrors(async () => {
    const { impactAsync, ImpactFeedbackStyle } = await loadHaptics();
    await impactAsync(ImpactFeedbackStyle[style]);
  });
const notify = (type: keyof typeof NotificationFeedbackType) =>
  ignoreErrors(async () => {
    const { notificationAsync, NotificationFeedbackType } = await loadHaptics();
    await notificationAsync(NotificationFeedbackType[type]);
  });
/**
 * Leaves 80 ms between taps, so that they are felt separately.
 */
const waitBetweenTaps = () => new Promise((resolve) => setTimeout(resolve, 80));

/** Haptic feedback without a promise to await. */
export const haptics = {
  light: () => void impact('Light'),
  medium: () => void impact('Medium'),
  heavy: () => void impact('Heavy'),
  select: () => void ignoreErrors(async () => (await loadHaptics()).selectionAsync()),
  success: () => void notify('Success'),
  warning: () => void notify('Warning'),
  error: () => void notify('Error'),
};

/** Haptic feedback that can be awaited. */
export const RichHaptics = {
  success: () => notify('Success'),
  error: () => notify('Error'),
  tap: () => impact('Light'),
  heavy: () => impact('Heavy'),
  // Each step waits for the one before. A failed tap still resolves, so the sequence runs to its
  // end.
  async lockedIn() {
    await impact('Medium');
    await waitBetweenTaps();
    await impact('Medium');
    await waitBetweenTaps();
    await notify('Success');
  },
};
