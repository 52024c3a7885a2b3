import type { PersonCard } from '../../data/people/personCard';
import { openConversation, openProfile } from '../../shell/screens';

/**
 * Returns the action to contact a carpool partner: opens their profile, or a chat if the profile isn't
 * public.
 */
export function contactActionFor(person: PersonCard | null) {
  if (person?.identity_mode === 'public')
    return { label: `Open ${person.username}`, open: () => void openProfile(person.id, person) };
  if (person?.identity_mode === 'known')
    return { label: `Message ${person.username}`, open: () => void openConversation(person) };
}
