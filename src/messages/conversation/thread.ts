import type { DirectMessage } from '../../data/records';
import type { Person } from '../../shell/doors';
import type { LoadState } from '../../ui/ListStates';

/** A message as the conversation shows it: stored, or still here alone. */
export interface ThreadMessage extends DirectMessage {
  /** Missing once it is stored. */
  sending?: 'waiting' | 'failed';
  /** Why it could not be sent, in words for the user. */
  reason?: string;
  /** The picked photo, until its upload can be shown. */
  localUri?: string;
}

/** A photo that the device has lost before it was sent: only picking it again helps. */
export const isPhotoLost = ({ sending, message_type, localUri, media_url }: ThreadMessage) =>
  !!sending && message_type === 'image' && !localUri && !media_url;

/** Where two people stand with each other. */
export type RequestState = 'none' | 'pending' | 'accepted' | 'incoming_request' | 'declined';

/** What is sent besides plain text. */
export type Attachment =
  | { kind: 'photo'; uri: string; mimeType?: string; fileName?: string }
  | { kind: 'location'; latitude: number; longitude: number }
  | { kind: 'event'; eventId: string }
  | { kind: 'vibe_card'; text: string };

/** One conversation, as its screen uses it. */
export interface Thread {
  userId: string;
  partner: Person;
  state: LoadState;
  /** By user id: the letters in which each of the two writes. */
  writingStyles: Readonly<Record<string, string | undefined>>;
  /** Oldest first; unsent ones last. What has not changed stays the same object: nothing draws it again. */
  messages: ThreadMessage[];
  hasOlder: boolean;
  loadOlder: () => void;
  reload: () => void;
  request: RequestState;
  /** Nothing more can be sent until the partner answers. */
  isLocked: boolean;
  isPartnerTyping: boolean;
  /** How often both were at the same place. */
  crossings: number;
  reportTyping: (isTyping: boolean) => void;
  /** The text stands in the conversation at once. One that was taken back and not changed keeps its id. */
  send: (text: string, options?: { replyTo?: string | null; id?: string }) => void;
  attach: (attachment: Attachment) => void;
  retry: (messageId: string) => void;
  /** An unsent message goes; its text, if it had one, returns to the input. */
  takeBack: (messageId: string) => void;
  /** False when it could not be stored, which the user has been told. */
  remove: (messageId: string) => Promise<boolean>;
  /** The same reaction again takes it back. */
  react: (messageId: string, reaction: string) => Promise<boolean>;
  accept: () => Promise<void>;
  decline: () => Promise<void>;
}
