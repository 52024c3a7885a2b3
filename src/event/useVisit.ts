import { useState } from 'react';
import { report } from '../core/backend/report';
import { track } from '../core/backend/usage';
import { feature } from '../core/settings/features';
import { samePerson } from '../core/store/personal';
import { tell } from '../core/tell';
import { CheckInManager } from '../data/events/door/checkInManager';
import { EVENT_MARKS, OwnDevices } from '../data/kit/ownDevices';
import type { Event } from '../data/records';
import { haptics } from '../device/haptics';
import { SoundFX } from '../device/soundFx';
import { ageRefusal } from '../eventkit/answer/ageRefusal';
import { tellTooYoung } from '../eventkit/answer/tellTooYoung';
import { eventStore } from '../eventkit/eventStore';
import { addToCalendar, remind } from '../eventkit/reminders';
import { openDoor, openSignIn } from '../shell/doors';
import { useIdentity } from '../shell/identity/useIdentity';
import { useAuth } from '../shell/session/useAuth';
import { stillWaits } from '../shell/stillWaits';
import { confirm } from '../ui/overlay/ask';
import { explainTouchDown } from './explainTouchDown';
import { touchDown } from './touchDown';

type Action = 'touchDown' | 'reminder' | 'calendar';

/**
 * Getting there: the Touch Down, the reminder and the entry in the device's calendar. `onLanded` leads on from a Touch
 * Down; without it people stay where they are.
 */
export function useVisit(event: Event, userId: string | null, onLanded?: () => void) {
  const identity = useIdentity();
  const { profile } = useAuth();
  const [busy, setBusy] = useState<readonly Action[]>([]);
  const [landed, setLanded] = useState(0);

  /** One at a time of each kind; a failure of any sort ends it. */
  const run = async (action: Action, work: () => Promise<void>, onRaised: string) => {
    if (busy.includes(action)) return;
    setBusy((all) => [...all, action]);
    await work().catch((error) => {
      report(`EventPage.${action}`, error);
      tell(onRaised, 'error');
    });
    setBusy((all) => all.filter((one) => one !== action));
  };

  const land = async (id: string) => {
    const isAwaited = stillWaits();
    const tooYoung = await ageRefusal(id, event);
    if (tooYoung) return tellTooYoung(tooYoung);
    const isSame = samePerson();
    const privacy = await explainTouchDown(id, identity, profile);
    if (!privacy || !isSame()) return;
    haptics.heavy();
    // What was asked before knows nothing of it.
    const release = eventStore.hold(event.id, 'isHere');
    const outcome = await touchDown(event, id, privacy).finally(release);
    if (typeof outcome === 'object') return tell(outcome.refusal, 'error');
    if (!isSame()) return;
    eventStore.land(event.id);
    if (outcome === 'queued')
      return tell("You're offline — we'll log your Touch Down the moment you're back. 📍");
    OwnDevices.tell({ about: EVENT_MARKS, id: event.id });
    setLanded(Date.now());
    haptics.success();
    SoundFX.play('touchDown');
    track('touch_down', { eventId: event.id, category: event.category });
    const hint = 'To see who else is here, turn on your location and touch down again.';
    tell(`Touched Down! ${outcome === 'unlocated' ? hint : 'Your footprint is lit. 🔥'}`, 'success');
    if (isAwaited()) onLanded?.();
  };

  const takeBack = async (id: string) => {
    const isSame = samePerson();
    const isSure = await confirm({
      title: 'Take back your Touch Down?',
      message: 'It disappears for others and from your Passport.',
      action: 'Take it back',
      cancel: 'Keep it',
    });
    if (!isSure || !isSame()) return;
    const release = eventStore.hold(event.id, 'isHere');
    eventStore.mark(event.id, { isHere: false });
    const isStored = await CheckInManager.takeBack(event.id, id)
      .catch((error) => {
        if (isSame()) eventStore.mark(event.id, { isHere: true });
        throw error;
      })
      .finally(release);
    if (!isSame()) return;
    if (isStored) tell('Touch Down taken back.', 'success');
    else tell('Touch Down taken back. If others see it already, it disappears once you are back online.');
  };

  return {
    isBusy: (action: Action) => busy.includes(action),
    touchDown() {
      if (!userId) return void openSignIn();
      if (!eventStore.marks(event.id).isHere)
        void run('touchDown', () => land(userId), 'Touch Down failed. Try again.');
    },
    takeBack() {
      if (userId) void run('touchDown', () => takeBack(userId), 'Your Touch Down is still there. Try again.');
    },
    remind() {
      if (!userId) return void openSignIn();
      void run('reminder', () => remind(event, userId), 'Could not update reminder');
    },
    addToCalendar: () => void run('calendar', () => addToCalendar(event), 'Could not add to calendar'),
    /** When the viewer touched down here: sparks fly. */
    landed,
  };
}

export const canCrossPaths = () => feature('crossedPaths');
export const openCrossedPaths = () => void (canCrossPaths() && openDoor('crossedPaths', {}));
