import { AccessibilityInfo } from 'react-native';

/** VoiceOver knows no live regions. */
export const announce = (message: string) => AccessibilityInfo.announceForAccessibility(message);
