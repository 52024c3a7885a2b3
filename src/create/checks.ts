import { messageOf } from '../core/text/mask';
import { eventEnd } from '../core/time/time';
import { refusalText } from '../data/kit/refusal';
import { clock } from './days';
import type { PostForm } from './form';

export type Step = 1 | 2 | 3;

/** The fields that a message can lead to. */
export type Field = 'title' | 'description' | 'address' | 'date';

export interface Problem {
  errorText: string;
  /** Where it can be mended. */
  step?: Step;
  field?: Field;
}

const NO_TITLE: Problem = {
  errorText: 'Event title is required — give your Yolv a name.',
  step: 1,
  field: 'title',
};
const NO_VENUE: Problem = {
  errorText: 'Venue / address is required so people know where to show up.',
  step: 1,
  field: 'address',
};

/** What keeps the details from being complete. */
export function detailsProblem({ title, posterMode, description, address }: PostForm): Problem | null {
  if (!title.trim()) return NO_TITLE;
  if (posterMode) return null;
  if (!description.trim())
    return {
      errorText: 'Describe the vibe — what makes this Yolv special?',
      step: 1,
      field: 'description',
    };
  return address.trim() ? null : NO_VENUE;
}

/** Whether the details look complete. */
export const looksReady = ({ title, posterMode, address }: PostForm) =>
  title.trim().length > 2 && (posterMode || address.trim().length > 3);

/** A day that is over, as an old draft may hold, is none. */
const isToCome = (form: PostForm, now: Date) => {
  const end = eventEnd({
    event_date: form.pickedDate,
    event_time: form.timeSet ? clock(form.pickedHour, form.pickedMinute) : null,
    end_date: form.endDate,
    end_time: form.endTimeSet ? clock(form.endHour, form.endMinute) : null,
  });
  return !!end && end > now;
};

/** What keeps the event from being posted. */
export function postProblem(form: PostForm, userId?: string, now = new Date()): Problem | null {
  const { title, posterMode, address, mediaItems } = form;
  if (!title.trim()) return NO_TITLE;
  if (!posterMode && !address.trim()) return NO_VENUE;
  if (!isToCome(form, now))
    return { errorText: 'Pick a date so people can plan ahead.', step: 1, field: 'date' };
  if (posterMode && !mediaItems.length)
    return { errorText: 'Upload your poster — in poster mode it carries all the details.', step: 2 };
  return userId ? null : { errorText: 'Sign in required to post a Yolv.' };
}

const COLUMN_STEPS: [column: string, step: Step][] = [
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
const ABOUT: Record<Step, string> = {
  1: 'title, description or address',
  2: 'categories or media',
  3: 'ticket link or age setting',
};
const SIGNED_OUT = /author_id|jwt|row-level security|permission denied for/i;
export const OFFLINE = /failed to fetch|network|load failed|fetch failed/i;

/** Why the backend did not store the event, and where to mend it. */
export function saveProblem(error: unknown): Problem {
  const message = error ? messageOf(error) : 'Could not save event';
  if (OFFLINE.test(message))
    return { errorText: 'No connection. Nothing is lost — try again when you are back online.' };
  if (SIGNED_OUT.test(message))
    return { errorText: 'You must be signed in to post. Tap your Rera Vode to sign in, then try again.' };
  const step = COLUMN_STEPS.findLast(([column]) => message.includes(`"${column}"`))?.[1];
  return step
    ? { errorText: `Check your ${ABOUT[step]} — ${message}`, step }
    : { errorText: refusalText(error) ?? message };
}
