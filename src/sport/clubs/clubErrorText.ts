import { refusalText } from '../../core/backend/requests';

/** Returns a readable error: the backend's own sentence, a text for known error codes, or `fallback`. */
export function clubErrorText(error: unknown, fallback: string) {
  const code = (error as { code?: string } | null)?.code;
  if (code === 'PGRST116') return 'This invitation is not open any more.';
  if (code === '23505') return 'They have been invited already.';
  return refusalText(error) ?? fallback;
}
