import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { readOwnProfileRow } from '../../core/backend/ownProfileRow';
import { accuracyText, type DeviceLocation } from '../../core/geo';
import { showToast } from '../../core/toast';
import { withSoftTimeout } from '../../core/withTimeout';
import {
  type EmergencyContact,
  SavedSosDetails,
  type SosDetails,
  sosDetailsOf,
} from '../../data/people/emergencyContacts';
import { LocationService } from '../../device/place/locationService';
import { useAuth } from '../../shell/session/useAuth';
import { buildSosMessage, callPhone, openSosMessage, type SosChannel } from './sos';

const POSITION_TTL_MS = 60_000;

/** Reads the position in advance, as soon as the emergency screen opens. */
function useFreshPosition() {
  const reading = useRef<{ at: number; spot: Promise<DeviceLocation | null> } | null>(null);
  const [isFound, setFound] = useState(true);
  const read = () => {
    if (reading.current && Date.now() - reading.current.at < POSITION_TTL_MS) return reading.current.spot;
    const now = { at: Date.now(), spot: LocationService.requestAndGet() };
    reading.current = now;
    void now.spot.then(async (position) => {
      setFound(!!position);
      // Read again after a failure: the user may have moved or granted the permission.
      if (!position && reading.current === now) reading.current = null;
      // The first position may be several streets off.
      const exact =
        position && accuracyText(position) && (await LocationService.readExact().catch(() => null));
      if (exact) now.spot = Promise.resolve(exact);
    });
    return now.spot;
  };
  const onOpen = useEffectEvent(read);
  useEffect(() => void onOpen(), []);
  return { isFound, position: () => withSoftTimeout(read()) };
}

/** An SOS message that was opened; the app can't know whether it was sent. */
export interface OpenedSosMessage {
  contact: EmergencyContact;
  hasPlace: boolean;
  channel: SosChannel;
}

/** Emergency contacts, available offline, and the SOS message. */
export function useEmergencyHelp() {
  const { user, profile, updateProfile } = useAuth();
  const userId = user?.id;
  const [savedDetails, setSavedDetails] = useState<SosDetails | null>(null);
  const { isFound, position } = useFreshPosition();
  const [openedMessage, setOpenedMessage] = useState<OpenedSosMessage | null>(null);
  useEffect(() => {
    let current = true;
    if (userId) void SavedSosDetails.get(userId).then((saved) => current && setSavedDetails(saved));
    return () => {
      current = false;
    };
  }, [userId]);

  const help = profile ? sosDetailsOf(profile) : savedDetails;
  const contacts = help?.contacts ?? [];
  /** Read the list before writing it: another device may have added a contact. */
  const store = async (change: (now: EmergencyContact[]) => EmergencyContact[]) => {
    const row = userId && (await readOwnProfileRow(userId));
    const storedContacts =
      row && (await updateProfile({ emergency_contacts: change(sosDetailsOf(row).contacts) as never }));
    if (!storedContacts) showToast('Not saved. Check your connection and try again.', 'error');
    return !!storedContacts;
  };

  return {
    contacts,
    /** The contacts can only be changed once the profile is loaded. */
    canChange: !!profile,
    // Replaces a contact that an earlier attempt has stored although its response was lost.
    add: (contact: EmergencyContact) =>
      store((now) => [...now.filter(({ phone }) => phone !== contact.phone), contact]),
    remove: ({ name, phone }: EmergencyContact) =>
      store((now) => now.filter((contact) => contact.phone !== phone || contact.name !== name)),
    /** False if the device can't determine the position or the permission is missing. */
    isFound,
    openedMessage,

    async send(contact: EmergencyContact, only?: SosChannel) {
      const spot = await position();
      const text = buildSosMessage({ fromName: help?.name, ...spot });
      const channel = await openSosMessage(contact.phone, text, only);
      if (channel) setOpenedMessage({ contact, hasPlace: !!spot, channel });
      else showToast(`No message could be opened here. Call ${contact.phone}.`, 'error');
    },

    async call(phone: string) {
      if (!(await callPhone(phone))) showToast(`Calls can't be made from here. Dial ${phone}.`, 'error');
    },
  };
}
