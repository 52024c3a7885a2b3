import type { DirectMessage } from '../../data/records';
import type { LoadState } from '../../ui/ListStates';

/** What a message can have besides words. In a conversation that knows nothing of it, it is missing. */
type OptionalMessageFields =
  | 'message_type'
  | 'media_url'
  | 'event_id'
  | 'latitude'
  | 'longitude'
  | 'reaction'
  | 'delivered_at'
  | 'read_at';

/** A message as its conversation shows it: stored, or still here alone. */
export interface ThreadMessage extends Partial<Pick<DirectMessage, OptionalMessageFields>> {
  id: string;
  /** Whoever wrote it, under the id that they have in this conversation. */
  sender_id: string;
  body: string | null;
  /** The message that it answers. */
  parent_id: string | null;
  created_at: string;
  isPinned?: boolean;
  /** Missing once it is stored. */
  sending?: 'waiting' | 'failed';
  /** Why it could not be sent, in words for the user. */
  reason?: string;
  /** The picked photo, until its upload can be shown. */
  localUri?: string;
}

/** Words alone: they can go back to where they were written. */
export const isTextMessage = ({ message_type = 'text', event_id }: ThreadMessage) =>
  message_type === 'text' && !event_id;

/** A photo that the device has lost before it was sent: only picking it again helps. */
export const isPhotoLost = ({ sending, message_type, localUri, media_url }: ThreadMessage) =>
  !!sending && message_type === 'image' && !localUri && !media_url;

/** Somebody who writes, as this viewer may know them. */
export interface MessageWriter {
  name: string;
  avatar_url?: string | null;
  isVerified?: boolean;
  /** The author of the event that the room belongs to. */
  isHost?: boolean;
  isModerator?: boolean;
  /** The letters in which they write. */
  writingStyle?: string;
}

/** What stays in sight while the messages scroll. */
export interface ThreadNotice {
  icon: string;
  text: string;
  isError?: boolean;
}

/** One conversation, of two people or of many, as its list and its input use it. */
export interface Thread {
  /** The id under which the viewer writes here; null for who only reads. */
  me: string | null;
  /** What a screen reader calls the list: "Messages with naledi". */
  label: string;
  /** Names and faces stand beside what others wrote. */
  isRoom?: boolean;
  /** By the id in their messages. Who is not known yet is missing, and comes later. */
  writers: Readonly<Record<string, MessageWriter | undefined>>;
  state: LoadState;
  /** Oldest first; unsent ones last. What has not changed stays the same object: nothing draws it again. */
  messages: ThreadMessage[];
  hasOlder: boolean;
  loadOlder: () => void;
  reload: () => void;
  /** The name of who writes just now. */
  typing?: string;
  /** Photos of strangers stay covered until they are tapped. */
  isStranger?: boolean;
  input: {
    /** Whether one may write now. */
    isOpen: boolean;
    /** What it says while it is empty. */
    placeholder: string;
    /** So many letters fit into a message. */
    maxLength: number;
    /** Above it: why nothing more can be written. */
    reason?: ThreadNotice;
  };
  reportTyping?: (isTyping: boolean) => void;
  /** The text stands in the conversation at once. One that was taken back and not changed keeps its id. */
  send: (text: string, options: { replyTo?: string; id?: string }) => void;
  retry: (messageId: string) => void;
  /** Answers the unsent message that is given up; nothing when it arrived after all. */
  takeBack: (messageId: string) => Promise<ThreadMessage | undefined>;
  /** The same reaction again takes it back. */
  react?: (messageId: string, reaction: string) => Promise<boolean>;
}

/** What can be done with a message besides answering it. */
export interface MessageAction {
  title: string;
  icon: string;
  isDanger?: boolean;
  onPress: () => void;
}

/** What is stored, and behind it what still waits here. */
export function appendUnsent<T extends ThreadMessage>(storedMessages: T[], unsent: T[]): T[] {
  const pending = unsent.filter(({ id }) => !storedMessages.some((message) => message.id === id));
  return pending.length ? [...storedMessages, ...pending] : storedMessages;
}
