import { createContext, use } from 'react';
import type { PressableProps, ViewInstance } from 'react-native';
import type { Thread, ThreadMessage } from '../thread';

/** Shared by all bubbles of a conversation. Its value doesn't change when messages or names arrive. */
export interface ThreadContextValue extends Pick<Thread, 'me' | 'isRoom' | 'isStranger' | 'retry'> {
  openMenu: (message: ThreadMessage, bubble: ViewInstance | null) => void;
  toggle: (messageId: string) => void;
  openPhoto: (message: ThreadMessage) => void;
  /** Scrolls to a quoted message. */
  scrollToMessage: (messageId: string) => void;
  returnToDraft: (messageId: string) => void;
}

export const ThreadContext = createContext<ThreadContextValue | null>(null);
export const useThreadContext = () => use(ThreadContext) as ThreadContextValue;

/** Selected message ids; null outside the selection mode. */
export const SelectionContext = createContext<ReadonlySet<string> | null>(null);

/** Makes a long press on links and photos open the message's menu. */
export const LongPressContext = createContext<Pick<PressableProps, 'onLongPress' | 'delayLongPress'>>({});

/** Preview of a message without text. */
export const NO_TEXT_LABEL = '[Media/Shared Event]';
