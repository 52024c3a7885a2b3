import { refusalText } from '../../data/kit/refusal';

/** Why a write about clubs failed, as a sentence: the backend's own, one for what it says in codes, or the given one. */
export function clubErrorText(error: unknown, otherwise: string) {
  const code = (error as { code?: string } | null)?.code;
  if (code === 'PGRST116') return 'This invitation is not open any more.';
  if (code === '23505') return 'They have been invited already.';
  return refusalText(error) ?? otherwise;
}
