import { storage } from '../../core/store/storage';
import type { OwnProfile } from '../records';

export interface EmergencyContact {
  name: string;
  phone: string;
  relationship: string;
}

export interface SosDetails {
  /** Name under which the contacts know the user. */
  name: string;
  contacts: EmergencyContact[];
}

const sosKey = (userId: string) => `zuzez_sos:${userId}`;
const text = (value: unknown) => (typeof value === 'string' ? value : '');

export function sosDetailsOf(
  profile: Pick<OwnProfile, 'username' | 'first_name' | 'emergency_contacts'>,
): SosDetails {
  const savedContacts = Array.isArray(profile.emergency_contacts) ? profile.emergency_contacts : [];
  const contacts = savedContacts
    .map((contact) => contact as Partial<EmergencyContact> | null)
    .map((contact) => ({
      name: text(contact?.name),
      phone: text(contact?.phone),
      relationship: text(contact?.relationship),
    }))
    .filter(({ phone }) => phone);
  return { name: profile.username || text(profile.first_name), contacts };
}

/** Stored on the device until sign-out, because the app can't load the profile without a connection. */
export const SavedSosDetails = {
  get: (userId: string) => storage.getJson<SosDetails>(sosKey(userId)),
  save: (userId: string, help: SosDetails) => storage.setJson(sosKey(userId), help),
  remove: (userId: string) => storage.remove(sosKey(userId)),
};
