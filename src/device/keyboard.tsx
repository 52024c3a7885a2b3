import type { ReactNode, Ref } from 'react';
import type { ScrollViewProps } from 'react-native';
import {
  KeyboardAwareScrollView,
  type KeyboardAwareScrollViewRef,
  KeyboardChatScrollView,
  KeyboardProvider,
  KeyboardStickyView,
} from 'react-native-keyboard-controller';
import type Animated from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

/** Stands around the app: what follows the keyboard moves with it, not after it. */
export const KeyboardRoot = KeyboardProvider;

/** The foot of a conversation: it stands on the keyboard, without the room it leaves to the screen's edge. */
export function OnKeyboard({ children }: { children: ReactNode }) {
  const { bottom } = useSafeAreaInsets();
  return <KeyboardStickyView offset={{ opened: bottom }}>{children}</KeyboardStickyView>;
}

function AboveKeyboard(props: ScrollViewProps & { ref?: Ref<Animated.ScrollView> }) {
  const { bottom } = useSafeAreaInsets();
  return <KeyboardChatScrollView {...props} offset={bottom} />;
}

/** How a list above such a foot scrolls: what was in sight above the foot stays there. */
export const aboveKeyboard = (props: ScrollViewProps) => <AboveKeyboard {...props} />;

/** Between what is written and the keyboard. */
const AIR = 24;

/** How a list scrolls whose rows hold fields: the one that is written in stays above the keyboard. */
export const fieldsInSight = (props: ScrollViewProps & { ref?: Ref<KeyboardAwareScrollViewRef> }) => (
  <KeyboardAwareScrollView {...props} bottomOffset={AIR} />
);
