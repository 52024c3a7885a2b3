import { type ReactNode, type Ref, type RefObject, useRef } from 'react';
import {
  Keyboard,
  type LayoutChangeEvent,
  type ScrollViewInstance,
  type ScrollViewProps,
  TextInput,
  type ViewInstance,
} from 'react-native';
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
export function KeyboardFooter({ children }: { children: ReactNode }) {
  const { bottom } = useSafeAreaInsets();
  return <KeyboardStickyView offset={{ opened: bottom }}>{children}</KeyboardStickyView>;
}

function ChatScrollView(props: ScrollViewProps & { ref?: Ref<Animated.ScrollView> }) {
  const { bottom } = useSafeAreaInsets();
  return <KeyboardChatScrollView {...props} offset={bottom} />;
}

/** How a list above such a foot scrolls: what was in sight above the foot stays there. */
export const renderChatScrollView = (props: ScrollViewProps) => <ChatScrollView {...props} />;

/** It would lie over what opens now: no phone closes it by itself. */
export const dismissKeyboard = () => Keyboard.dismiss();

/** Between what is written and the keyboard. */
const KEYBOARD_GAP = 24;

/** How a list scrolls whose rows hold fields: the one that is written in stays above the keyboard. */
export const renderFormScrollView = (props: ScrollViewProps & { ref?: Ref<KeyboardAwareScrollViewRef> }) => (
  <KeyboardAwareScrollView {...props} bottomOffset={KEYBOARD_GAP} />
);

/** The props of a scroller that the keyboard makes lower: the field that is written in stays in sight. */
export function useKeepFieldVisible(scroller: RefObject<ScrollViewInstance | null>) {
  const content = useRef<ViewInstance>(null);
  const height = useRef(0);
  return {
    innerViewRef: content as RefObject<ViewInstance>,
    onLayout({ nativeEvent }: LayoutChangeEvent) {
      const previousHeight = height.current;
      const newHeight = nativeEvent.layout.height;
      height.current = newHeight;
      const field = newHeight < previousHeight && TextInput.State.currentlyFocusedInput();
      const page = content.current;
      if (!field || !page) return;
      field.measureLayout(page, (_x, y, _width, fieldHeight) => {
        const minOffset = Math.min(y, y + fieldHeight + KEYBOARD_GAP - newHeight);
        page.measureInWindow((_left, top) =>
          scroller.current?.getNativeScrollRef()?.measureInWindow((_start, viewportTop) => {
            if (viewportTop - top < minOffset) scroller.current?.scrollTo({ y: minOffset });
          }),
        );
      });
    },
  };
}
