import { readOwnProfileRow } from '../core/backend/ownProfileRow';
import { createSessionGuard } from '../core/store/userSession';
import { showToast } from '../core/toast';
import { ReminderManager } from '../data/events/reminderManager';
import { DeviceSync, EVENT_STATUS_TOPIC } from '../data/kit/deviceSync';
import { NotificationService } from '../data/notifications/notificationService';
import type { Event } from '../data/records';
import { DeviceCalendar } from '../device/calendar';
import { RichHaptics } from '../device/haptics';
import { eventStore } from './eventStore';

const MINUTES_BEFORE = 60;

/** Id of the user who has seen the push warning since the app started. */
let informedUserId: string | null = null;

/** Warns users without push notifications that they are only notified while the app is open. */
export async function warnIfPushDisabled(userId: string) {
  if (informedUserId === userId) return;
  const isSameSession = createSessionGuard();
  const ownProfile = await readOwnProfileRow(userId);
  const hasPush = ownProfile?.push_token && !(await NotificationService.isSilenced(ownProfile.push_token));
  if (!ownProfile || hasPush || !isSameSession()) return;
  informedUserId = userId;
  showToast('Notices reach you only while the app is open: look in now and then.');
}

/** Sets or cancels a reminder one hour before the event. Throws if it could not be cancelled. */
export async function toggleReminder({ id, event_date, event_time, start_time }: Event, userId: string) {
  const isSameSession = createSessionGuard();
  const hadReminder = eventStore.viewerStatus(id).hasReminder;
  const hour = event_time || start_time;
  const release = eventStore.hold(id, 'hasReminder');
  try {
    const isStored = hadReminder
      ? await ReminderManager.cancel(userId, id)
      : await ReminderManager.set(userId, id, event_date ?? '', hour, MINUTES_BEFORE);
    if (hadReminder && !isStored) throw new Error('not cancelled');
    if (!isSameSession()) return;
    eventStore.mark(id, { hasReminder: !hadReminder && isStored });
    DeviceSync.send({ about: EVENT_STATUS_TOPIC, id });
    if (hadReminder) showToast('Reminder cancelled');
    else if (isStored) {
      // Without a start time, the reminder is at 19:00. It moves once the host adds a time.
      showToast(hour ? 'Reminder set — 1 hour before' : 'Reminder set for 19:00 that day', 'success');
      void warnIfPushDisabled(userId);
    } else showToast('Could not set reminder (event may have passed)', 'error');
  } finally {
    release();
  }
}

/** Adds the event to the device's calendar, or else saves an ICS file. */
export async function addToCalendar(event: Event) {
  const isSameSession = createSessionGuard();
  const result = await DeviceCalendar.addEvent(event);
  const isSavedAsFile = !result.success && DeviceCalendar.saveFile(event);
  if (!result.success && !isSavedAsFile) {
    const isPermissionDenied = result.error === 'Permission denied';
    return showToast(
      isPermissionDenied ? 'Allow calendar access in Settings' : 'Could not add to calendar',
      'error',
    );
  }
  if (isSameSession()) eventStore.mark(event.id, { isInCalendar: true });
  void RichHaptics.success();
  showToast(
    isSavedAsFile
      ? 'Open the saved file to put this Yolv into your calendar. 📅'
      : 'Yolv added to your calendar! 📅',
    'success',
  );
}
