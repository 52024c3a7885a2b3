import { createContext, use } from 'react';
import type { PressableProps, View } from 'react-native';
import type { Thread, ThreadMessage } from '../thread';

/** What every bubble of a conversation knows. It changes when the two accept each other, not with their messages. */
export interface ThreadScene extends Pick<Thread, 'userId' | 'writingStyles'> {
  /** How the partner is called: "naledi". */
  name: string;
  /** Photos of somebody whose request waits stay covered until they are tapped. */
  isStranger: boolean;
  openMenu: (message: ThreadMessage, bubble: View | null) => void;
  toggle: (messageId: string) => void;
  openPhoto: (message: ThreadMessage) => void;
  /** Scrolls to a message that was answered. */
  goTo: (messageId: string) => void;
  retry: Thread['retry'];
  takeBack: Thread['takeBack'];
}

export const ThreadSceneContext = createContext<ThreadScene | null>(null);
export const useScene = () => use(ThreadSceneContext) as ThreadScene;

/** The chosen messages; null while none are being chosen. */
export const SelectionContext = createContext<ReadonlySet<string> | null>(null);

/** A long press means the whole message, also on what can be tapped in it. */
export const HoldContext = createContext<Pick<PressableProps, 'onLongPress' | 'delayLongPress'>>({});

/** What stands for a message without words. */
export const WORDLESS = '[Media/Shared Event]';
