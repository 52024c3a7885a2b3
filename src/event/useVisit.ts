import { useState } from 'react';
import { logError } from '../core/backend/errorReport';
import { track } from '../core/backend/usage';
import { feature } from '../core/settings/features';
import { tell } from '../core/tell';
import { ReminderManager } from '../data/events/reminderManager';
import { DeviceCalendar } from '../device/calendar';
import { haptics, RichHaptics } from '../device/haptics';
import { SoundFX } from '../device/soundFx';
import { hasDoor, openDoor, openSignIn } from '../shell/doors';
import { useIdentity } from '../shell/identity/useIdentity';
import { ageRefusal } from './ageRefusal';
import { touchDown } from './touchDown';
import type { useLiveEvent } from './useLiveEvent';
import type { useStanding } from './useStanding';

const MINUTES_BEFORE = 60;

type Action = 'touchDown' | 'reminder' | 'calendar';

/** Getting there: the Touch Down, the reminder and the entry in the device's calendar. */
export function useVisit(
  { event }: ReturnType<typeof useLiveEvent>,
  { now, change: show }: ReturnType<typeof useStanding>,
  userId: string | null,
) {
  const identity = useIdentity();
  const [busy, setBusy] = useState<readonly Action[]>([]);
  const [landed, setLanded] = useState(0);
  const [isInCalendar, setInCalendar] = useState(false);

  /** One at a time of each kind; a failure of any sort ends it. */
  const run = async (action: Action, work: () => Promise<void>, onRaised: string) => {
    if (busy.includes(action)) return;
    setBusy((all) => [...all, action]);
    await work().catch((error) => {
      logError(`EventPage.${action}`, error);
      tell(onRaised, 'error');
    });
    setBusy((all) => all.filter((one) => one !== action));
  };

  const land = async (id: string) => {
    const tooYoung = await ageRefusal(id, event);
    if (tooYoung) return tell(tooYoung, 'error');
    haptics.heavy();
    const outcome = await touchDown(event, id, identity);
    if (typeof outcome === 'object') return tell(outcome.refusal, 'error');
    show({ isHere: true });
    if (outcome === 'queued')
      return tell("You're offline — we'll log your Touch Down the moment you're back. 📍");
    setLanded(Date.now());
    haptics.success();
    SoundFX.play('touchDown');
    track('touch_down', { eventId: event.id, category: event.category });
    tell('Touched Down! Your footprint is lit. 🔥', 'success');
    openCrossedPaths();
  };

  const remind = async (id: string) => {
    if (now().hasReminder) {
      if (!(await ReminderManager.cancel(id, event.id))) throw new Error('not cancelled');
      show({ hasReminder: false });
      return tell('Reminder cancelled');
    }
    const { event_date, event_time, start_time } = event;
    const time = event_time || start_time;
    const hasReminder = await ReminderManager.set(id, event.id, event_date ?? '', time, MINUTES_BEFORE);
    show({ hasReminder });
    if (hasReminder) tell('Reminder set — 1 hour before', 'success');
    else tell('Could not set reminder (event may have passed)', 'error');
  };

  const addToCalendar = async () => {
    const result = await DeviceCalendar.addEvent(event);
    const isFile = !result.success && DeviceCalendar.saveFile(event);
    if (!result.success && !isFile) {
      const isRefused = result.error === 'Permission denied';
      return tell(isRefused ? 'Allow calendar access in Settings' : 'Could not add to calendar', 'error');
    }
    setInCalendar(true);
    void RichHaptics.success();
    tell(
      isFile
        ? 'Open the saved file to put this Yolv into your calendar. 📅'
        : 'Yolv added to your calendar! 📅',
      'success',
    );
  };

  return {
    isBusy: (action: Action) => busy.includes(action),
    touchDown() {
      if (!userId) return void openSignIn();
      if (!now().isHere) void run('touchDown', () => land(userId), 'Touch Down failed. Try again.');
    },
    remind() {
      if (!userId) return void openSignIn();
      void run('reminder', () => remind(userId), 'Could not update reminder');
    },
    addToCalendar: () => void run('calendar', addToCalendar, 'Could not add to calendar'),
    isInCalendar,
    /** When the viewer touched down here: sparks fly. */
    landed,
  };
}

export const canCrossPaths = () => feature('crossedPaths') && hasDoor('crossedPaths');
export const openCrossedPaths = () => void (canCrossPaths() && openDoor('crossedPaths', {}));
