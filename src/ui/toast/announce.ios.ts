import { AccessibilityInfo } from 'react-native';

/** VoiceOver doesn't support live regions. */
export const announce = (message: string) => AccessibilityInfo.announceForAccessibility(message);
