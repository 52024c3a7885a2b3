import { useState } from 'react';
import { report } from '../core/backend/report';
import { track } from '../core/backend/usage';
import { feature } from '../core/settings/features';
import { createSessionGuard } from '../core/store/userSession';
import { showToast } from '../core/toast';
import { CheckInManager } from '../data/events/door/checkInManager';
import { DeviceSync, EVENT_STATUS_TOPIC } from '../data/kit/deviceSync';
import type { Event } from '../data/records';
import { haptics } from '../device/haptics';
import { SoundFX } from '../device/soundFx';
import { eventStore } from '../eventkit/eventStore';
import { addToCalendar, toggleReminder } from '../eventkit/reminders';
import { showAgeLimitPrompt } from '../eventkit/rsvp/ageLimitPrompts';
import { getAgeRefusal } from '../eventkit/rsvp/getAgeRefusal';
import { createStillWantedCheck } from '../shell/createStillWantedCheck';
import { useIdentity } from '../shell/identity/useIdentity';
import { openScreen, openSignIn } from '../shell/screens';
import { useAuth } from '../shell/session/useAuth';
import { showConfirm } from '../ui/overlay/prompts';
import { confirmTouchDownPrivacy } from './confirmTouchDownPrivacy';
import { touchDown } from './touchDown';

type VisitActionName = 'touchDown' | 'reminder' | 'calendar';

/**
 * Provides the actions for Touch Down, reminder and calendar entry. `onTouchedDown` is called after a Touch
 * Down.
 */
export function useVisitActions(event: Event, userId: string | null, onTouchedDown?: () => void) {
  const identity = useIdentity();
  const { profile } = useAuth();
  const [busy, setBusy] = useState<readonly VisitActionName[]>([]);
  const [touchedDownAt, setTouchedDownAt] = useState(0);

  /** Runs one action of each type at a time and reports errors. */
  const run = async (action: VisitActionName, task: () => Promise<void>, errorText: string) => {
    if (busy.includes(action)) return;
    setBusy((all) => [...all, action]);
    await task().catch((error) => {
      report(`EventPage.${action}`, error);
      showToast(errorText, 'error');
    });
    setBusy((all) => all.filter((item) => item !== action));
  };

  const touchDownAtEvent = async (id: string) => {
    const isStillWanted = createStillWantedCheck();
    const ageRefusal = await getAgeRefusal(id, event);
    if (ageRefusal) return showAgeLimitPrompt(ageRefusal);
    const isSameSession = createSessionGuard();
    const privacy = await confirmTouchDownPrivacy(id, identity, profile);
    if (!privacy || !isSameSession()) return;
    haptics.heavy();
    // Ignore responses to requests that started before the Touch Down.
    const release = eventStore.hold(event.id, 'isHere');
    const outcome = await touchDown(event, id, privacy).finally(release);
    if (typeof outcome === 'object') return showToast(outcome.refusal, 'error');
    if (!isSameSession()) return;
    eventStore.recordTouchDown(event.id);
    if (outcome === 'queued')
      return showToast("You're offline — we'll log your Touch Down the moment you're back. 📍");
    DeviceSync.send({ about: EVENT_STATUS_TOPIC, id: event.id });
    setTouchedDownAt(Date.now());
    haptics.success();
    SoundFX.play('touchDown');
    track('touch_down', { eventId: event.id, category: event.category });
    const hint = 'To see who else is here, turn on your location and touch down again.';
    showToast(`Touched Down! ${outcome === 'unlocated' ? hint : 'Your footprint is lit. 🔥'}`, 'success');
    if (isStillWanted()) onTouchedDown?.();
  };

  const undoTouchDown = async (id: string) => {
    const isSameSession = createSessionGuard();
    const isConfirmed = await showConfirm({
      title: 'Take back your Touch Down?',
      message: 'It disappears for others and from your Passport.',
      action: 'Take it back',
      cancel: 'Keep it',
    });
    if (!isConfirmed || !isSameSession()) return;
    const release = eventStore.hold(event.id, 'isHere');
    eventStore.mark(event.id, { isHere: false });
    const isStored = await CheckInManager.undoTouchDown(event.id, id)
      .catch((error) => {
        if (isSameSession()) eventStore.mark(event.id, { isHere: true });
        throw error;
      })
      .finally(release);
    if (!isSameSession()) return;
    if (isStored) showToast('Touch Down taken back.', 'success');
    else
      showToast('Touch Down taken back. If others see it already, it disappears once you are back online.');
  };

  return {
    isBusy: (action: VisitActionName) => busy.includes(action),
    touchDown() {
      if (!userId) return void openSignIn();
      if (!eventStore.viewerStatus(event.id).isHere)
        void run('touchDown', () => touchDownAtEvent(userId), 'Touch Down failed. Try again.');
    },
    undoTouchDown() {
      if (userId)
        void run('touchDown', () => undoTouchDown(userId), 'Your Touch Down is still there. Try again.');
    },
    remind() {
      if (!userId) return void openSignIn();
      void run('reminder', () => toggleReminder(event, userId), 'Could not update reminder');
    },
    addToCalendar: () => void run('calendar', () => addToCalendar(event), 'Could not add to calendar'),
    /** Time of the last Touch Down, which triggers a spark animation. */
    touchedDownAt,
  };
}

export const isCrossedPathsEnabled = () => feature('crossedPaths');
export const openCrossedPaths = () => void (isCrossedPathsEnabled() && openScreen('crossedPaths', {}));
