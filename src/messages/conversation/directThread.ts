import type { Person } from '../../shell/screens';
import type { Thread } from '../thread/thread';

/** Where two people stand with each other. */
export type RequestState = 'none' | 'pending' | 'accepted' | 'incoming_request' | 'declined';

/** What is sent besides plain text. */
type MessageAttachment =
  | { kind: 'photo'; uri: string; mimeType?: string; fileName?: string }
  | { kind: 'location'; latitude: number; longitude: number; doubt: string }
  | { kind: 'event'; eventId: string }
  | { kind: 'vibe_card'; text: string };

/** The conversation of two people, as its screen uses it. */
export interface DirectThread extends Thread {
  me: string;
  partner: Person;
  request: RequestState;
  /** How often both were at the same place. */
  crossings: number;
  attach: (attachment: MessageAttachment) => void;
  /** False when it could not be stored, which the user has been told. */
  remove: (messageId: string) => Promise<boolean>;
  accept: () => Promise<void>;
  decline: () => Promise<void>;
}
