import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { readOwnRow } from '../../core/backend/ownRow';
import { doubtText, type FoundSpot } from '../../core/geo';
import { tell } from '../../core/tell';
import { soon } from '../../core/withTimeout';
import { type EmergencyContact, type Help, helpOf, KeptHelp } from '../../data/people/emergencyContacts';
import { LocationService } from '../../device/place/locationService';
import { useAuth } from '../../shell/session/useAuth';
import { buildSosMessage, callPhone, openSos, type SosWay } from './sos';

const FRESH_MS = 60_000;

/** Where the user is, looked up as soon as somebody may ask for help. */
function useFreshPosition() {
  const reading = useRef<{ at: number; spot: Promise<FoundSpot | null> } | null>(null);
  const [isFound, setFound] = useState(true);
  const read = () => {
    if (reading.current && Date.now() - reading.current.at < FRESH_MS) return reading.current.spot;
    const now = { at: Date.now(), spot: LocationService.requestAndGet() };
    reading.current = now;
    void now.spot.then(async (found) => {
      setFound(!!found);
      // Where nothing was found it is looked for again: they may have moved, or allowed it since.
      if (!found && reading.current === now) reading.current = null;
      // What is found at once may be streets away.
      const exact = found && doubtText(found) && (await LocationService.readExact().catch(() => null));
      if (exact) now.spot = Promise.resolve(exact);
    });
    return now.spot;
  };
  const onOpen = useEffectEvent(read);
  useEffect(() => void onOpen(), []);
  return { isFound, position: () => soon(read()) };
}

/** A message that stands open; whether it was sent only its owner knows. */
export interface OpenedSos {
  contact: EmergencyContact;
  hasPlace: boolean;
  way: SosWay;
}

/** The people to call, also without signal, and the message to them. */
export function useHelp() {
  const { user, profile, updateProfile } = useAuth();
  const userId = user?.id;
  const [kept, setKept] = useState<Help | null>(null);
  const { isFound, position } = useFreshPosition();
  const [opened, setOpened] = useState<OpenedSos | null>(null);
  useEffect(() => {
    let current = true;
    if (userId) void KeptHelp.get(userId).then((found) => current && setKept(found));
    return () => {
      current = false;
    };
  }, [userId]);

  const help = profile ? helpOf(profile) : kept;
  const contacts = help?.contacts ?? [];
  /** The list is read before it is written: another device may have added somebody who isn't known here yet. */
  const store = async (change: (now: EmergencyContact[]) => EmergencyContact[]) => {
    const row = userId && (await readOwnRow(userId));
    const stored =
      row && (await updateProfile({ emergency_contacts: change(helpOf(row).contacts) as never }));
    if (!stored) tell('Not saved. Check your connection and try again.', 'error');
    return !!stored;
  };

  return {
    contacts,
    /** Without a profile there is nothing to change. */
    canChange: !!profile,
    // One that an earlier try has stored, with its answer lost, stands there already.
    add: (contact: EmergencyContact) =>
      store((now) => [...now.filter(({ phone }) => phone !== contact.phone), contact]),
    remove: ({ name, phone }: EmergencyContact) =>
      store((now) => now.filter((one) => one.phone !== phone || one.name !== name)),
    /** False once the device can't or may not tell where it is. */
    isFound,
    opened,

    async send(contact: EmergencyContact, only?: SosWay) {
      const spot = await position();
      const text = buildSosMessage({ fromName: help?.name, ...spot });
      const way = await openSos(contact.phone, text, only);
      if (way) setOpened({ contact, hasPlace: !!spot, way });
      else tell(`No message could be opened here. Call ${contact.phone}.`, 'error');
    },

    async call(phone: string) {
      if (!(await callPhone(phone))) tell(`Calls can't be made from here. Dial ${phone}.`, 'error');
    },
  };
}
