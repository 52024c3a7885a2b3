import { createContext, use } from 'react';
import type { PressableProps, ViewInstance } from 'react-native';
import type { Thread, ThreadMessage } from '../thread';

/** What every bubble of a conversation knows. Messages and names that come don't change it. */
export interface ThreadContextValue extends Pick<Thread, 'me' | 'isRoom' | 'isStranger' | 'retry'> {
  openMenu: (message: ThreadMessage, bubble: ViewInstance | null) => void;
  toggle: (messageId: string) => void;
  openPhoto: (message: ThreadMessage) => void;
  /** Scrolls to a message that was answered. */
  goTo: (messageId: string) => void;
  takeBack: (messageId: string) => void;
}

export const ThreadContext = createContext<ThreadContextValue | null>(null);
export const useThreadContext = () => use(ThreadContext) as ThreadContextValue;

/** The chosen messages; null while none are being chosen. */
export const SelectionContext = createContext<ReadonlySet<string> | null>(null);

/** A long press means the whole message, also on what can be tapped in it. */
export const LongPressContext = createContext<Pick<PressableProps, 'onLongPress' | 'delayLongPress'>>({});

/** What stands for a message without words. */
export const NO_TEXT_LABEL = '[Media/Shared Event]';
