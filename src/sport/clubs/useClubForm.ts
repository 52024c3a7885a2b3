/*
 * Holds the state of the club form and stores it, either as a new club or as changes to an
 * existing one. Values pass through two conversions: `toClubForm` turns a stored row into editable
 * strings, and `toClubColumns` turns them back into columns. Saving validates first, then waits
 * for uploads, and only then reads the latest values from a ref. Success is reported through
 * `onStored`; failure shows a message and keeps the input.
 */
import { useRef, useState } from 'react';
import { changedFields } from '../../core/changedFields';
import { useBusy } from '../../core/hooks/useBusy';
import { newId } from '../../core/text/ids';
import { excessLengthText, MAX_INPUT_LENGTHS, MAX_LENGTHS } from '../../core/text/limits';
import { showToast } from '../../core/toast';
import type { Row } from '../../data/records';
import { ClubManager } from '../../data/sport/clubManager';
import { useFormUploads } from '../useFormUploads';
import { clubErrorText } from './clubErrorText';

/** Values are stored and shown unchanged. */
export const CLUB_SPORT_TYPES = [
  'soccer',
  'rugby',
  'basketball',
  'cricket',
  'netball',
  'athletics',
  'tennis',
  'boxing',
  'volleyball',
  'esports',
  'golf',
  'swimming',
  'cycling',
  'other',
] as const;

/**
 * The keys define the text fields: `ClubTextField`, the length checks and `hasInput` all derive
 * from them. A field added here also needs a value in `toClubForm` and a column in
 * `toClubColumns`.
 */
const MAX_TEXT_LENGTHS = {
  name: MAX_LENGTHS['clubs.name'],
  short_name: MAX_LENGTHS['clubs.short_name'],
  city: MAX_LENGTHS['clubs.city'],
  bio: MAX_LENGTHS['clubs.bio'],
  home_ground: MAX_INPUT_LENGTHS.line,
  contact_email: MAX_INPUT_LENGTHS.line,
  founded_year: 4,
};
export type ClubTextField = keyof typeof MAX_TEXT_LENGTHS;
type Club = Row<'clubs'>;

/**
 * Text fields are strings while being edited, including the founding year, and are converted only
 * on saving.
 */
interface ClubFormValues extends Record<ClubTextField, string> {
  category: string;
  sport_type: string;
  logo_url: string | null;
  banner_url: string | null;
}

/**
 * `sport_type` is kept only for the category `sport`. Other categories store their own name in
 * that column, which is not a choice of sport, so the form starts with an empty one.
 */
const toClubForm = (club?: Club): ClubFormValues => ({
  name: club?.name ?? '',
  short_name: club?.short_name ?? '',
  city: club?.city ?? '',
  bio: club?.bio ?? '',
  home_ground: club?.home_ground ?? '',
  contact_email: club?.contact_email ?? '',
  founded_year: String(club?.founded_year ?? ''),
  category: club?.category ?? 'sport',
  sport_type: (club?.category === 'sport' && club.sport_type) || '',
  logo_url: club?.logo_url ?? null,
  banner_url: club?.banner_url ?? null,
});

function toClubColumns({ category, sport_type, logo_url, banner_url, ...fields }: ClubFormValues) {
  // Text of only spaces becomes null, so a cleared field is stored as having no value.
  const text = (field: ClubTextField) => fields[field].trim() || null;
  // For the category `sport` an unchosen sport is stored as null; any other category is copied
  // into `sport_type`. An empty founding year converts to 0 and then to null, while “1998” becomes
  // the number 1998.
  return {
    name: fields.name.trim(),
    short_name: text('short_name'),
    category,
    sport_type: category === 'sport' ? sport_type || null : category,
    city: text('city'),
    bio: text('bio'),
    logo_url,
    banner_url,
    home_ground: text('home_ground'),
    contact_email: text('contact_email'),
    founded_year: Number(fields.founded_year) || null,
  };
}

/**
 * Returns only edited columns, since another device may have changed the rest. The category is sent with the
 * sport it belongs to.
 */
function changedClubColumns(fields: ClubFormValues, start: ClubFormValues) {
  const columns = toClubColumns(fields);
  // Both sides go through the same conversion, so an added trailing space does not count as a
  // change.
  const changes = changedFields(columns, toClubColumns(start));
  // Changing soccer to rugby sends `sport_type` “rugby” together with `category` “sport”, even
  // though the category stayed the same.
  return 'sport_type' in changes ? { ...changes, category: columns.category } : changes;
}

/** Returns the problem of the founding year or e-mail address, or null. */
function clubFormProblem({ contact_email, founded_year }: ClubFormValues) {
  const year = Number(founded_year);
  // The range test is negated so that text such as “abc” is caught too: it converts to NaN, for
  // which both comparisons are false. “98” fails as below 1800, and a blank year passes because
  // the field is optional.
  if (founded_year.trim() && !(year >= 1800 && year <= new Date().getFullYear()))
    return 'Founding year: four digits, not in the future.';
  if (contact_email.trim() && !/^\S+@\S+\.\S+$/.test(contact_email.trim()))
    return 'This is not an e-mail address.';
  return null;
}

/** Returns the state and actions of the form for a new or existing club. */
export function useClubForm(userId: string | null, onStored: (club: Club) => void, club?: Club) {
  // Computed once and kept as the baseline for `hasInput` and for finding edited columns. A newer
  // `club` prop does not reset it.
  const [start] = useState(() => toClubForm(club));
  const [fields, setFields] = useState(start);
  // "Save" waits for uploads, after which the values of its render are outdated.
  const latestFields = useRef(start);
  // Ref and state must change together: rendering reads the state, `save` reads the ref after
  // waiting.
  const updateFields = (next: ClubFormValues) => {
    latestFields.current = next;
    setFields(next);
  };
  const uploads = useFormUploads();
  // A failed creation keeps this id, so trying again sends the same one. It is replaced only after
  // success, ready for the next club.
  const [id, setId] = useState(newId);
  const [isBusy, startWork, endWork] = useBusy();
  const textFields = Object.keys(MAX_TEXT_LENGTHS) as ClubTextField[];

  return {
    fields,
    // Merging into the ref instead of `fields` keeps both changes when `set` is called twice
    // before the next render.
    set: (changes: Partial<ClubFormValues>) => updateFields({ ...latestFields.current, ...changes }),
    uploads,
    maxLengthOf: (field: ClubTextField) => MAX_TEXT_LENGTHS[field],
    isNew: !club,
    isBusy,
    hasInput: textFields.some((field) => fields[field].trim() !== start[field]),
    canSave:
      !!fields.name.trim() &&
      textFields.every((field) => !excessLengthText(fields[field], MAX_TEXT_LENGTHS[field])),

    async save() {
      if (!fields.name.trim()) return showToast('Club name is required', 'error');
      const problem = clubFormProblem(fields);
      if (problem) return showToast(problem, 'error');
      // A second press while a save is running stops here. The checks above return before work has
      // started, so they need no `endWork`.
      if (!startWork()) return;
      // Uploads must finish before the values are read, and if they do not succeed nothing is
      // stored.
      if (!(await uploads.finish())) return endWork();
      try {
        const storedClub = club
          ? await ClubManager.update(club.id, changedClubColumns(latestFields.current, start))
          : await ClubManager.create(userId ?? '', { id, ...toClubColumns(latestFields.current) });
        showToast(club ? 'Saved' : `${storedClub.name} created`, 'success');
        // A new club's form is emptied before `onStored` runs, so it no longer counts as having
        // input.
        if (!club) {
          updateFields(toClubForm());
          setId(newId());
        }
        onStored(storedClub);
      } catch (error) {
        showToast(clubErrorText(error, club ? 'Could not save' : 'Could not create club'), 'error');
      }
      endWork();
    },
  };
}

export type ClubFormState = ReturnType<typeof useClubForm>;
