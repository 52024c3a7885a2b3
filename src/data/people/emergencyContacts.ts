import { storage } from '../../core/store/storage';
import type { OwnProfile } from '../records';

export interface EmergencyContact {
  name: string;
  phone: string;
  relationship: string;
}

/** What an SOS needs. */
export interface Help {
  /** As the contacts know the person who asks. */
  name: string;
  contacts: EmergencyContact[];
}

const keyOf = (userId: string) => `zuzez_sos:${userId}`;
const text = (value: unknown) => (typeof value === 'string' ? value : '');

export function helpOf(profile: Pick<OwnProfile, 'username' | 'first_name' | 'emergency_contacts'>): Help {
  const stored = Array.isArray(profile.emergency_contacts) ? profile.emergency_contacts : [];
  const contacts = stored
    .map((one) => one as Partial<EmergencyContact> | null)
    .map((one) => ({
      name: text(one?.name),
      phone: text(one?.phone),
      relationship: text(one?.relationship),
    }))
    .filter(({ phone }) => phone);
  return { name: profile.username || text(profile.first_name), contacts };
}

/** Kept on the device until its owner signs out: without signal the app starts without a profile. */
export const KeptHelp = {
  get: (userId: string) => storage.getJson<Help>(keyOf(userId)),
  keep: (userId: string, help: Help) => storage.setJson(keyOf(userId), help),
  forget: (userId: string) => storage.remove(keyOf(userId)),
};
