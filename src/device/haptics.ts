import * as Haptics from 'expo-haptics';

const { ImpactFeedbackStyle: Impact, NotificationFeedbackType: Notice } = Haptics;

const quietly = async (feedback: () => Promise<unknown>) => {
  try {
    await feedback();
  } catch {}
};

const impact = (style: Haptics.ImpactFeedbackStyle) => quietly(() => Haptics.impactAsync(style));
const notice = (type: Haptics.NotificationFeedbackType) => quietly(() => Haptics.notificationAsync(type));
const pause = () => new Promise((resolve) => setTimeout(resolve, 80));

/** Taps that nobody waits for. */
export const haptics = {
  light: () => void impact(Impact.Light),
  medium: () => void impact(Impact.Medium),
  heavy: () => void impact(Impact.Heavy),
  select: () => void quietly(() => Haptics.selectionAsync()),
  success: () => void notice(Notice.Success),
  warning: () => void notice(Notice.Warning),
  error: () => void notice(Notice.Error),
};

/** Taps that can be waited for. */
export const RichHaptics = {
  success: () => notice(Notice.Success),
  error: () => notice(Notice.Error),
  tap: () => impact(Impact.Light),
  heavy: () => impact(Impact.Heavy),
  async lockedIn() {
    await impact(Impact.Medium);
    await pause();
    await impact(Impact.Medium);
    await pause();
    await notice(Notice.Success);
  },
};
