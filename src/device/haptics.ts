import type { ImpactFeedbackStyle, NotificationFeedbackType } from 'expo-haptics';

/** Comes with the first tap. */
const motor = () => import('expo-haptics');

const quietly = async (feedback: () => Promise<unknown>) => {
  try {
    await feedback();
  } catch {}
};

const impact = (style: keyof typeof ImpactFeedbackStyle) =>
  quietly(async () => {
    const { impactAsync, ImpactFeedbackStyle } = await motor();
    await impactAsync(ImpactFeedbackStyle[style]);
  });
const notice = (type: keyof typeof NotificationFeedbackType) =>
  quietly(async () => {
    const { notificationAsync, NotificationFeedbackType } = await motor();
    await notificationAsync(NotificationFeedbackType[type]);
  });
const pause = () => new Promise((resolve) => setTimeout(resolve, 80));

/** Taps that nobody waits for. */
export const haptics = {
  light: () => void impact('Light'),
  medium: () => void impact('Medium'),
  heavy: () => void impact('Heavy'),
  select: () => void quietly(async () => (await motor()).selectionAsync()),
  success: () => void notice('Success'),
  warning: () => void notice('Warning'),
  error: () => void notice('Error'),
};

/** Taps that can be waited for. */
export const RichHaptics = {
  success: () => notice('Success'),
  error: () => notice('Error'),
  tap: () => impact('Light'),
  heavy: () => impact('Heavy'),
  async lockedIn() {
    await impact('Medium');
    await pause();
    await impact('Medium');
    await pause();
    await notice('Success');
  },
};
