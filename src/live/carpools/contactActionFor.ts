import type { PersonCard } from '../../data/people/personCard';
import { openConversation, openProfile } from '../../shell/screens';

/** The way to whom one shares a lift with: their page or, while they hide and it tells nothing, a message. */
export function contactActionFor(person: PersonCard | null) {
  if (person?.identity_mode === 'public')
    return { label: `Open ${person.username}`, open: () => void openProfile(person.id, person) };
  if (person?.identity_mode === 'known')
    return { label: `Message ${person.username}`, open: () => void openConversation(person) };
}
