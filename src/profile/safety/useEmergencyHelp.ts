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

/** Where the user is, looked up as soon as somebody may ask for help. */
function useFreshPosition() {
  const reading = useRef<{ at: number; spot: Promise<DeviceLocation | null> } | null>(null);
  const [isFound, setFound] = useState(true);
  const read = () => {
    if (reading.current && Date.now() - reading.current.at < POSITION_TTL_MS) return reading.current.spot;
    const now = { at: Date.now(), spot: LocationService.requestAndGet() };
    reading.current = now;
    void now.spot.then(async (position) => {
      setFound(!!position);
      // Where nothing was found it is looked for again: they may have moved, or allowed it since.
      if (!position && reading.current === now) reading.current = null;
      // What is found at once may be streets away.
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

/** A message that stands open; whether it was sent only its owner knows. */
export interface OpenedSosMessage {
  contact: EmergencyContact;
  hasPlace: boolean;
  way: SosChannel;
}

/** The people to call, also without signal, and the message to them. */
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
  /** The list is read before it is written: another device may have added somebody who isn't known here yet. */
  const store = async (change: (now: EmergencyContact[]) => EmergencyContact[]) => {
    const row = userId && (await readOwnProfileRow(userId));
    const storedContacts =
      row && (await updateProfile({ emergency_contacts: change(sosDetailsOf(row).contacts) as never }));
    if (!storedContacts) showToast('Not saved. Check your connection and try again.', 'error');
    return !!storedContacts;
  };

  return {
    contacts,
    /** Without a profile there is nothing to change. */
    canChange: !!profile,
    // One that an earlier try has stored, with its answer lost, stands there already.
    add: (contact: EmergencyContact) =>
      store((now) => [...now.filter(({ phone }) => phone !== contact.phone), contact]),
    remove: ({ name, phone }: EmergencyContact) =>
      store((now) => now.filter((contact) => contact.phone !== phone || contact.name !== name)),
    /** False once the device can't or may not tell where it is. */
    isFound,
    opened: openedMessage,

    async send(contact: EmergencyContact, only?: SosChannel) {
      const spot = await position();
      const text = buildSosMessage({ fromName: help?.name, ...spot });
      const way = await openSosMessage(contact.phone, text, only);
      if (way) setOpenedMessage({ contact, hasPlace: !!spot, way });
      else showToast(`No message could be opened here. Call ${contact.phone}.`, 'error');
    },

    async call(phone: string) {
      if (!(await callPhone(phone))) showToast(`Calls can't be made from here. Dial ${phone}.`, 'error');
    },
  };
}
