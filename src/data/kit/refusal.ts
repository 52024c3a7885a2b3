import { messageOf } from '../../core/text/mask';

/** The backend's own no ("permission denied: wait for them to accept") as a sentence for the user, else null. */
export function refusalText(error: unknown): string | null {
  const reason = /^(?:permission denied|invalid input): (.+)$/s.exec(messageOf(error))?.[1];
  return reason ? `${reason[0].toUpperCase()}${reason.slice(1)}.` : null;
}
