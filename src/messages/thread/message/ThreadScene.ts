import { createContext, use } from 'react';
import type { PressableProps, ViewInstance } from 'react-native';
import type { Thread, ThreadMessage } from '../thread';

/** What every bubble of a conversation knows. Messages and names that come don't change it. */
export interface ThreadScene extends Pick<Thread, 'me' | 'isRoom' | 'isStranger' | 'retry'> {
  openMenu: (message: ThreadMessage, bubble: ViewInstance | null) => void;
  toggle: (messageId: string) => void;
  openPhoto: (message: ThreadMessage) => void;
  /** Scrolls to a message that was answered. */
  goTo: (messageId: string) => void;
  takeBack: (messageId: string) => void;
}

export const ThreadSceneContext = createContext<ThreadScene | null>(null);
export const useScene = () => use(ThreadSceneContext) as ThreadScene;

/** The chosen messages; null while none are being chosen. */
export const SelectionContext = createContext<ReadonlySet<string> | null>(null);

/** A long press means the whole message, also on what can be tapped in it. */
export const HoldContext = createContext<Pick<PressableProps, 'onLongPress' | 'delayLongPress'>>({});

/** What stands for a message without words. */
export const WORDLESS = '[Media/Shared Event]';
