import type { Person } from '../../shell/screens';
import type { Thread } from '../thread/thread';

/** State of the message request between two users. */
export type RequestState = 'none' | 'pending' | 'accepted' | 'incoming_request' | 'declined';

type MessageAttachment =
  | { kind: 'photo'; uri: string; mimeType?: string; fileName?: string }
  | { kind: 'location'; latitude: number; longitude: number; doubt: string }
  | { kind: 'event'; eventId: string }
  | { kind: 'vibe_card'; text: string };

export interface DirectThread extends Thread {
  me: string;
  partner: Person;
  request: RequestState;
  /** Number of events that both users attended. */
  crossings: number;
  attach: (attachment: MessageAttachment) => void;
  /** Returns false if the deletion failed; a toast has shown the reason. */
  remove: (messageId: string) => Promise<boolean>;
  accept: () => Promise<void>;
  decline: () => Promise<void>;
}
