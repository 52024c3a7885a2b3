import type { LocationFix } from '../device/place/locationService';
import { type FormFillResult, fillFromText } from './fillFormFromText';
import { venueQuery } from './geocodeVenue';
import { EMPTY_FORM, type PostForm } from './postForm';
import type { Field, FormProblem, PostStep } from './postProblems';

export interface PostEventState {
  form: PostForm;
  step: PostStep;
  errorText: string;
  /** Field to scroll to; a new object each time, so that the effect runs again. */
  problem: { field: Field } | null;
  /** The form was restored from a saved draft. */
  isRestored: boolean;
  /** Message about the fields filled from the last pasted text. */
  fillNotice: string;
  /** Fields that still contain a value from the pasted text. */
  filled: (keyof PostForm)[];
  /** Blocks edits while the event is being posted. */
  isPosting: boolean;
}

export const INITIAL_POST_EVENT_STATE: PostEventState = {
  form: EMPTY_FORM,
  step: 1,
  errorText: '',
  problem: null,
  isRestored: false,
  fillNotice: '',
  filled: [],
  isPosting: false,
};

export type PostEventAction =
  | { type: 'change'; changes: Partial<PostForm> }
  | ({ type: 'fill' } & FormFillResult)
  | { type: 'say'; fillNotice: string }
  /** Text recognized on a poster; the poster stays attached to the event. */
  | { type: 'read'; text: string }
  | { type: 'startDate' | 'endDate'; day: string }
  | { type: 'located'; for: string; fix: LocationFix }
  | { type: 'uploaded'; uri: string; result: { url: string } | { problem: string } }
  | { type: 'stopStored'; id: string; storedAs: number }
  | { type: 'go'; step: PostStep }
  | { type: 'fail'; problem: FormProblem }
  | { type: 'restore'; changes: Partial<PostForm> }
  | { type: 'posting'; isPosting: boolean }
  | { type: 'reset' };

/** Typing in these fields clears the validation message. */
const PROBLEM_FIELDS: (keyof PostForm)[] = [
  'title',
  'description',
  'address',
  'posterMode',
  'newSlot',
  'slotFormOpen',
  'newLeague',
];

/** Drops a geocoded position if its address has changed. */
const clearStalePosition = (form: PostForm): PostForm =>
  form.locatedFor === null || form.locatedFor === venueQuery(form)
    ? form
    : { ...form, lat: null, lon: null, locatedFor: null };

function changeForm(state: PostEventState, action: PostEventAction): PostEventState {
  const { form } = state;
  switch (action.type) {
    case 'change': {
      const fixesProblem = PROBLEM_FIELDS.some((field) => field in action.changes);
      return {
        ...state,
        form: clearStalePosition({ ...form, ...action.changes }),
        filled: state.filled.filter((field) => !(field in action.changes)),
        errorText: fixesProblem ? '' : state.errorText,
      };
    }
    case 'fill':
      return {
        ...state,
        form: clearStalePosition({ ...form, posterMode: false, ...action.changes }),
        errorText: '',
        fillNotice: action.fillNotice,
        filled: [...state.filled, ...(Object.keys(action.changes) as (keyof PostForm)[])],
      };
    case 'say':
      return { ...state, fillNotice: action.fillNotice };
    case 'read': {
      const { changes, fillNotice } = fillFromText(form, action.text, 'poster');
      const { posterMode } = form;
      return changeForm(state, { type: 'fill', changes: { ...changes, posterMode }, fillNotice });
    }
    case 'startDate': {
      const isAfterEnd = !!form.endDate && action.day > form.endDate;
      return {
        ...state,
        form: { ...form, pickedDate: action.day, endDate: isAfterEnd ? null : form.endDate },
        filled: state.filled.filter((field) => field !== 'pickedDate'),
        errorText: isAfterEnd ? 'Start date cannot be after end date.' : '',
      };
    }
    case 'endDate':
      return form.pickedDate && action.day < form.pickedDate
        ? { ...state, errorText: 'End date cannot be before start date.' }
        : { ...state, form: { ...form, endDate: action.day }, errorText: '' };
    default:
      return state;
  }
}

export function postEventReducer(state: PostEventState, action: PostEventAction): PostEventState {
  const { form } = state;
  switch (action.type) {
    case 'located':
      // The venue may have changed or been pinned since the request.
      return form.lat === null && action.for === venueQuery(form)
        ? { ...state, form: { ...form, ...action.fix, locatedFor: action.for } }
        : state;
    case 'uploaded':
      return {
        ...state,
        form: {
          ...form,
          mediaItems: form.mediaItems.map((item) =>
            item.uri === action.uri ? { ...item, problem: undefined, ...action.result } : item,
          ),
        },
      };
    case 'stopStored':
      return {
        ...state,
        form: {
          ...form,
          tourStops: form.tourStops.map((stop) =>
            stop.id === action.id ? { ...stop, storedAs: action.storedAs } : stop,
          ),
        },
      };
    case 'go':
      return { ...state, step: action.step, errorText: '', problem: null };
    case 'fail': {
      const { errorText, step = state.step, field } = action.problem;
      return { ...state, errorText, step, problem: field ? { field } : null };
    }
    case 'restore':
      return { ...state, form: { ...form, ...action.changes }, isRestored: true };
    case 'posting':
      return { ...state, isPosting: action.isPosting, errorText: action.isPosting ? '' : state.errorText };
    case 'reset':
      return INITIAL_POST_EVENT_STATE;
    default:
      return state.isPosting ? state : changeForm(state, action);
  }
}
