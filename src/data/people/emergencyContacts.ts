import { storage } from '../../core/store/storage';
import type { OwnProfile } from '../records';

export interface EmergencyContact {
  name: string;
  phone: string;
  relationship: string;
}

/** What an SOS needs. */
export interface SosDetails {
  /** As the contacts know the person who asks. */
  name: string;
  contacts: EmergencyContact[];
}

const sosKey = (userId: string) => `zuzez_sos:${userId}`;
const text = (value: unknown) => (typeof value === 'string' ? value : '');

export function sosDetailsOf(
  profile: Pick<OwnProfile, 'username' | 'first_name' | 'emergency_contacts'>,
): SosDetails {
  const stored = Array.isArray(profile.emergency_contacts) ? profile.emergency_contacts : [];
  const contacts = stored
    .map((contact) => contact as Partial<EmergencyContact> | null)
    .map((contact) => ({
      name: text(contact?.name),
      phone: text(contact?.phone),
      relationship: text(contact?.relationship),
    }))
    .filter(({ phone }) => phone);
  return { name: profile.username || text(profile.first_name), contacts };
}

/** Kept on the device until its owner signs out: without signal the app starts without a profile. */
export const SavedSosDetails = {
  get: (userId: string) => storage.getJson<SosDetails>(sosKey(userId)),
  keep: (userId: string, help: SosDetails) => storage.setJson(sosKey(userId), help),
  forget: (userId: string) => storage.remove(sosKey(userId)),
};
