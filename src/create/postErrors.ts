import { refusalText } from '../core/backend/requests';
import { messageOf } from '../core/text/mask';
import type { FormMediaItem } from './postForm';
import type { FormProblem, PostStep } from './postProblems';

/** Shown if the user closes the sheet before the event was sent. */
export const NOT_POSTED_MESSAGE =
  'Not posted yet: you closed the form while it was being sent. Your draft is saved.';

const STEP_BY_COLUMN: [column: string, step: PostStep][] = [
  ['title', 1],
  ['description', 1],
  ['address', 1],
  ['city', 1],
  ['event_date', 1],
  ['category', 2],
  ['media', 2],
  ['ticket_url', 3],
  ['age_restriction', 3],
];
const STEP_CONTENTS: Record<PostStep, string> = {
  1: 'title, description or address',
  2: 'categories or media',
  3: 'ticket link or age setting',
};
const SIGNED_OUT_ERROR = /author_id|jwt|row-level security|permission denied for/i;
const OFFLINE_ERROR = /failed to fetch|network|load failed|fetch failed/i;

/** Returns the reason why the event wasn't stored, and the step that can fix it. */
export function eventSaveProblem(error: unknown): FormProblem {
  const message = error ? messageOf(error) : 'Could not save event';
  if (OFFLINE_ERROR.test(message))
    return { errorText: 'No connection. Nothing is lost — try again when you are back online.' };
  if (SIGNED_OUT_ERROR.test(message))
    return { errorText: 'You must be signed in to post. Tap your Rera Vode to sign in, then try again.' };
  const step = STEP_BY_COLUMN.findLast(([column]) => message.includes(`"${column}"`))?.[1];
  return step
    ? { errorText: `Check your ${STEP_CONTENTS[step]} — ${message}`, step }
    : { errorText: refusalText(error) ?? message };
}

/** Returns why a tour wasn't stored completely. `missingStops` is null if no stop was stored. */
export function tourSaveProblem(missingStops: string[] | null, refusal: unknown): FormProblem {
  const reason = refusal ? refusalText(refusal) : null;
  const text = !missingStops
    ? 'Could not save the tour — please try again.'
    : missingStops.length
      ? `Not saved yet: ${missingStops.join(', ')}. The other stops are — try again to add what is missing.`
      : 'All stops are saved, but not yet as one tour — please try again.';
  return { errorText: reason ? `${text} ${reason}` : text };
}

function uploadFailureReason({ problem = '' }: FormMediaItem) {
  if (OFFLINE_ERROR.test(problem)) return 'no connection.';
  return (problem || 'Unknown error').replace(/^Upload failed: /, '').replace(/\.?$/, '.');
}

/** Returns why uploads failed, and how to fix it. */
export function mediaUploadProblem(items: FormMediaItem[]): FormProblem | null {
  const failed = items.filter((item) => !item.url);
  if (!failed.length) return null;
  if (failed.length === items.length && failed.every(({ problem = '' }) => OFFLINE_ERROR.test(problem)))
    return {
      errorText: 'Media upload failed: no connection. Nothing is lost — try again when you are back online.',
    };
  const details = failed.map((item) => `${item.name}: ${uploadFailureReason(item)}`).join('\n');
  return {
    errorText: `${failed.length} of ${items.length} files failed to upload. Try again, or remove them.\n${details}`,
  };
}
