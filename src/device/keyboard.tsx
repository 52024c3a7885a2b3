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

/** Provides keyboard animation to the whole app. */
export const KeyboardRoot = KeyboardProvider;

/** The message bar of a conversation. Sticks to the keyboard, without the bottom safe area. */
export function KeyboardFooter({ children }: { children: ReactNode }) {
  const { bottom } = useSafeAreaInsets();
  return <KeyboardStickyView offset={{ opened: bottom }}>{children}</KeyboardStickyView>;
}

function ChatScrollView(props: ScrollViewProps & { ref?: Ref<Animated.ScrollView> }) {
  const { bottom } = useSafeAreaInsets();
  return <KeyboardChatScrollView {...props} offset={bottom} />;
}

/**
 * Renders the scroll view of a chat, which keeps the visible messages in place above a `KeyboardFooter`. Pass
 * it as a list's `renderScrollComponent`.
 */
export const renderChatScrollView = (props: ScrollViewProps) => <ChatScrollView {...props} />;

/** Closes the keyboard, which would otherwise cover the sheet that opens. */
export const dismissKeyboard = () => Keyboard.dismiss();

/** Space between the focused field and the keyboard. */
const KEYBOARD_GAP = 24;

/**
 * Renders the scroll view of a list whose rows contain fields, and keeps the focused field above the
 * keyboard. Pass it as the list's `renderScrollComponent`.
 */
export const renderFormScrollView = (props: ScrollViewProps & { ref?: Ref<KeyboardAwareScrollViewRef> }) => (
  <KeyboardAwareScrollView {...props} bottomOffset={KEYBOARD_GAP} />
);

/** Returns `ScrollView` props that scroll the focused field into view when the keyboard shrinks the view. */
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
