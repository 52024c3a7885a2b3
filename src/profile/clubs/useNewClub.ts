/*
 * Holds the draft of a new club, tells the form whether it can be submitted, and saves it. Input
 * stays as typed in `fields` and is trimmed only on saving, where empty optional fields become
 * null.
 */
import { useState } from 'react';
import { tell } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { MOST, tooLong } from '../../core/text/limits';
import { ClubManager } from '../../data/sport/clubManager';
import { whyNot } from './whyNot';

/** Stored and shown as they are. */
export const CLUB_SPORT_TYPES = [
  'soccer',
  'rugby',
  'basketball',
  'cricket',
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

const EMPTY = { name: '', short_name: '', sport_type: '', city: '', bio: '' };
/**
 * The free-text fields, each with a limit under `clubs.` in `MOST`. The sport is left out, so
 * choosing one alone doesn't make the draft count as begun.
 */
const TYPED = ['name', 'short_name', 'city', 'bio'] as const;

/** The club that is being founded. */
export function useNewClub(userId: string, onCreated: () => void) {
  const [fields, setFields] = useState(EMPTY);
  // Kept after a failed attempt, so a retry sends the same id and not a second club.
  const [id, setId] = useState(newId);
  const [isBusy, setBusy] = useState(false);
  const name = fields.name.trim();

  return {
    fields,
    set: (changes: Partial<typeof EMPTY>) => setFields((now) => ({ ...now, ...changes })),
    isBusy,
    isBegun: TYPED.some((field) => !!fields[field].trim()),
    canCreate: !!name && TYPED.every((field) => !tooLong(fields[field], MOST[`clubs.${field}`])),

    async create() {
      if (!name) return;
      setBusy(true);
      try {
        await ClubManager.create(userId, {
          id,
          name,
          short_name: fields.short_name.trim() || null,
          sport_type: fields.sport_type || null,
          city: fields.city.trim() || null,
          bio: fields.bio.trim() || null,
        });
        setFields(EMPTY);
        // The next club needs an id of its own.
        setId(newId());
        onCreated();
      } catch (error) {
        tell(whyNot(error, 'Error creating club'), 'error');
      }
      setBusy(false);
    },
  };
}
