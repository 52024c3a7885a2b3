import { AccessibilityInfo } from 'react-native';

/** Announces a message, because VoiceOver doesn't support live regions. */
export const announce = (message: string) => AccessibilityInfo.announceForAccessibility(message);
