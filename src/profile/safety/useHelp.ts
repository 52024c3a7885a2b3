import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { Spot } from '../../core/geo';
import { tell } from '../../core/tell';
import { type EmergencyContact, type Help, helpOf, KeptHelp } from '../../data/people/emergencyContacts';
import { LocationService } from '../../device/locationService';
import { useAuth } from '../../shell/session/useAuth';
import { buildSosMessage, openSos } from './sos';

const PATIENCE_MS = 4000;
const FRESH_MS = 60_000;

/** Where the user is, looked up as soon as somebody may ask for help. */
function useFreshPosition() {
  const reading = useRef<{ at: number; spot: Promise<Spot | null> } | null>(null);
  const read = () => {
    if (reading.current && Date.now() - reading.current.at < FRESH_MS) return reading.current.spot;
    const spot = LocationService.requestAndGet();
    reading.current = { at: Date.now(), spot };
    // Where nothing was found it is looked for again: they may have moved, or allowed it since.
    void spot.then((found) => {
      if (!found && reading.current?.spot === spot) reading.current = null;
    });
    return spot;
  };
  const onOpen = useEffectEvent(read);
  useEffect(() => void onOpen(), []);
  return () =>
    Promise.race([read(), new Promise<null>((resolve) => setTimeout(() => resolve(null), PATIENCE_MS))]);
}

/** The people to call, also without signal, and the message to them. */
export function useHelp() {
  const { user, profile, updateProfile } = useAuth();
  const userId = user?.id;
  const [kept, setKept] = useState<Help | null>(null);
  const position = useFreshPosition();
  useEffect(() => {
    let current = true;
    if (userId) void KeptHelp.get(userId).then((found) => current && setKept(found));
    return () => {
      current = false;
    };
  }, [userId]);

  const help = profile ? helpOf(profile) : kept;
  const contacts = help?.contacts ?? [];
  const store = async (next: EmergencyContact[]) => {
    const stored = await updateProfile({ emergency_contacts: next as never });
    if (!stored) tell('Not saved. Check your connection and try again.', 'error');
    return !!stored;
  };

  return {
    contacts,
    /** Without a profile there is nothing to change. */
    canChange: !!profile,
    add: (contact: EmergencyContact) => store([...contacts, contact]),
    remove: (contact: EmergencyContact) => store(contacts.filter((one) => one !== contact)),

    async send({ phone }: EmergencyContact) {
      const spot = await position();
      const text = buildSosMessage({ fromName: help?.name, ...spot });
      if (!(await openSos(phone, text))) tell(`No message could be opened here. Call ${phone}.`, 'error');
    },
  };
}
