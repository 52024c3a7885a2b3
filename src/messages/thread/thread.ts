import type { DirectMessage } from '../../data/records';
import type { LoadState } from '../../ui/ListStates';

/** Fields that room messages don't have. */
type OptionalMessageFields =
  | 'message_type'
  | 'media_url'
  | 'event_id'
  | 'latitude'
  | 'longitude'
  | 'reaction'
  | 'delivered_at'
  | 'read_at';

export interface ThreadMessage extends Partial<Pick<DirectMessage, OptionalMessageFields>> {
  id: string;
  /** Id of the writer in this conversation. */
  sender_id: string;
  body: string | null;
  /** Id of the message that this one replies to. */
  parent_id: string | null;
  created_at: string;
  isPinned?: boolean;
  /** Undefined once the message is stored. */
  sending?: 'waiting' | 'failed';
  /** Error for the user if sending failed. */
  reason?: string;
  /** Local photo, shown until the upload is available. */
  localUri?: string;
}

/** Returns whether the message is plain text, which can return to the input. */
export const isTextMessage = ({ message_type = 'text', event_id }: ThreadMessage) =>
  message_type === 'text' && !event_id;

/** Returns whether the device lost the photo before it was sent; the user has to pick it again. */
export const isPhotoLost = ({ sending, message_type, localUri, media_url }: ThreadMessage) =>
  !!sending && message_type === 'image' && !localUri && !media_url;

/** A writer's profile as this viewer may see it. */
export interface MessageWriter {
  name: string;
  avatar_url?: string | null;
  isVerified?: boolean;
  /** The host of the room's event. */
  isHost?: boolean;
  isModerator?: boolean;
  /** Unicode style of their text. */
  writingStyle?: string;
}

/** Notice that stays visible while scrolling. */
export interface ThreadNotice {
  icon: string;
  text: string;
  isError?: boolean;
}

/** Data and actions of a conversation, for two or more people. */
export interface Thread {
  /** Id of the viewer in this conversation; null if they can only read. */
  me: string | null;
  /** Accessibility label of the list: "Messages with naledi". */
  label: string;
  /** Shows names and pictures beside messages. */
  isRoom?: boolean;
  /** By sender id; undefined until the profile is loaded. */
  writers: Readonly<Record<string, MessageWriter | undefined>>;
  state: LoadState;
  /** Oldest first, unsent ones last. Unchanged messages keep their object, so that they don't re-render. */
  messages: ThreadMessage[];
  hasOlder: boolean;
  loadOlder: () => void;
  reload: () => void;
  /** Name of the person who is typing. */
  typing?: string;
  /** The message request isn't accepted yet: photos are covered until they are tapped. */
  isStranger?: boolean;
  input: {
    /** True if the user can write now. */
    isOpen: boolean;
    placeholder: string;
    maxLength: number;
    /** Reason why writing is disabled, shown above the input. */
    reason?: ThreadNotice;
  };
  reportTyping?: (isTyping: boolean) => void;
  /** Sends a message and shows it at once. `id` is set when a failed message is sent again unchanged. */
  send: (text: string, options: { replyTo?: string; id?: string }) => void;
  retry: (messageId: string) => void;
  /** Removes an unsent message and returns it; undefined if it was sent after all. */
  returnToDraft: (messageId: string) => Promise<ThreadMessage | undefined>;
  /** Sets the reaction; sending the current reaction again removes it. */
  react?: (messageId: string, reaction: string) => Promise<boolean>;
}

export interface MessageAction {
  title: string;
  icon: string;
  isDanger?: boolean;
  onPress: () => void;
}

/** Appends unsent messages to the stored ones, without duplicates. */
export function appendUnsent<T extends ThreadMessage>(storedMessages: T[], unsent: T[]): T[] {
  const pending = unsent.filter(({ id }) => !storedMessages.some((message) => message.id === id));
  return pending.length ? [...storedMessages, ...pending] : storedMessages;
}
