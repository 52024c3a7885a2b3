import { useRef, useState } from 'react';
import { changesOf } from '../../core/changesOf';
import { useBusy } from '../../core/hooks/useBusy';
import { tell } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { MOST, MOST_TYPED, tooLong } from '../../core/text/limits';
import type { Row } from '../../data/records';
import { ClubManager } from '../../data/sport/clubManager';
import { useUploads } from '../useUploads';
import { whyNot } from './whyNot';

/** Stored and shown as they are. */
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

const TYPED = {
  name: MOST['clubs.name'],
  short_name: MOST['clubs.short_name'],
  city: MOST['clubs.city'],
  bio: MOST['clubs.bio'],
  home_ground: MOST_TYPED.line,
  contact_email: MOST_TYPED.line,
  founded_year: 4,
};
export type ClubText = keyof typeof TYPED;
type Club = Row<'clubs'>;

interface Form extends Record<ClubText, string> {
  category: string;
  sport_type: string;
  logo_url: string | null;
  banner_url: string | null;
}

const formOf = (club?: Club): Form => ({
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

/** The fields as they are stored. */
function columnsOf({ category, sport_type, logo_url, banner_url, ...fields }: Form) {
  const text = (field: ClubText) => fields[field].trim() || null;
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

/** Only what was changed here: another device may have changed the rest meanwhile. A sport belongs to its category. */
function changedColumns(fields: Form, start: Form) {
  const columns = columnsOf(fields);
  const changes = changesOf(columns, columnsOf(start));
  return 'sport_type' in changes ? { ...changes, category: columns.category } : changes;
}

/** What a year or an address is not; null when both will do. */
function faultIn({ contact_email, founded_year }: Form) {
  const year = Number(founded_year);
  if (founded_year.trim() && !(year >= 1800 && year <= new Date().getFullYear()))
    return 'Founding year: four digits, not in the future.';
  if (contact_email.trim() && !/^\S+@\S+\.\S+$/.test(contact_email.trim()))
    return 'This is no e-mail address.';
  return null;
}

/** The club that is being founded, or changed when one is given. */
export function useClubForm(userId: string | null, onStored: (club: Club) => void, club?: Club) {
  const [start] = useState(() => formOf(club));
  const [fields, setFields] = useState(start);
  // "Save" reads it after waiting for an upload, when the render it was tapped in is outdated.
  const latest = useRef(start);
  const put = (next: Form) => {
    latest.current = next;
    setFields(next);
  };
  const uploads = useUploads();
  const [id, setId] = useState(newId);
  const [isBusy, startWork, endWork] = useBusy();
  const typed = Object.keys(TYPED) as ClubText[];

  return {
    fields,
    set: (changes: Partial<Form>) => put({ ...latest.current, ...changes }),
    uploads,
    mostOf: (field: ClubText) => TYPED[field],
    isNew: !club,
    isBusy,
    isBegun: typed.some((field) => fields[field].trim() !== start[field]),
    canSave: !!fields.name.trim() && typed.every((field) => !tooLong(fields[field], TYPED[field])),

    async save() {
      if (!fields.name.trim()) return tell('Club name is required', 'error');
      const fault = faultIn(fields);
      if (fault) return tell(fault, 'error');
      if (!startWork()) return;
      if (!(await uploads.finish())) return endWork();
      try {
        const stored = club
          ? await ClubManager.update(club.id, changedColumns(latest.current, start))
          : await ClubManager.create(userId ?? '', { id, ...columnsOf(latest.current) });
        tell(club ? 'Saved' : `${stored.name} created`, 'success');
        if (!club) {
          put(formOf());
          setId(newId());
        }
        onStored(stored);
      } catch (error) {
        tell(whyNot(error, club ? 'Could not save' : 'Could not create club'), 'error');
      }
      endWork();
    },
  };
}

export type ClubFormState = ReturnType<typeof useClubForm>;
