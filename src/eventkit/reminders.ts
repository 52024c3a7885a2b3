import { readOwnRow } from '../core/backend/ownRow';
import { samePerson } from '../core/store/personal';
import { tell } from '../core/tell';
import { ReminderManager } from '../data/events/reminderManager';
import { EVENT_MARKS, OwnDevices } from '../data/kit/ownDevices';
import { NotificationService } from '../data/notifications/notificationService';
import type { Event } from '../data/records';
import { DeviceCalendar } from '../device/calendar';
import { RichHaptics } from '../device/haptics';
import { eventStore } from './eventStore';

const MINUTES_BEFORE = 60;

/** Who was told so already since the app started. */
let knows: string | null = null;

/** Browsers, and phones that may not ring, tell of a promised notice only while the app is open. */
export async function sayIfSilent(userId: string) {
  if (knows === userId) return;
  const isSame = samePerson();
  const own = await readOwnRow(userId);
  const rings = own?.push_token && !(await NotificationService.isSilenced(own.push_token));
  if (!own || rings || !isSame()) return;
  knows = userId;
  tell('Notices reach you only while the app is open: look in now and then.');
}

/** Has the viewer reminded an hour before it starts, or no longer. Raises when a reminder could not be taken back. */
export async function remind({ id, event_date, event_time, start_time }: Event, userId: string) {
  const isSame = samePerson();
  const was = eventStore.marks(id).hasReminder;
  const hour = event_time || start_time;
  const release = eventStore.hold(id, 'hasReminder');
  try {
    const isStored = was
      ? await ReminderManager.cancel(userId, id)
      : await ReminderManager.set(userId, id, event_date ?? '', hour, MINUTES_BEFORE);
    if (was && !isStored) throw new Error('not cancelled');
    if (!isSame()) return;
    eventStore.mark(id, { hasReminder: !was && isStored });
    OwnDevices.tell({ about: EVENT_MARKS, id });
    if (was) tell('Reminder cancelled');
    else if (isStored) {
      // It moves once the host names an hour; a poster may do so already.
      tell(hour ? 'Reminder set — 1 hour before' : 'Reminder set for 19:00 that day', 'success');
      void sayIfSilent(userId);
    } else tell('Could not set reminder (event may have passed)', 'error');
  } finally {
    release();
  }
}

/** Puts an event into the device's calendar, or into a file that a calendar opens. */
export async function addToCalendar(event: Event) {
  const isSame = samePerson();
  const result = await DeviceCalendar.addEvent(event);
  const isFile = !result.success && DeviceCalendar.saveFile(event);
  if (!result.success && !isFile) {
    const isRefused = result.error === 'Permission denied';
    return tell(isRefused ? 'Allow calendar access in Settings' : 'Could not add to calendar', 'error');
  }
  if (isSame()) eventStore.mark(event.id, { isInCalendar: true });
  void RichHaptics.success();
  tell(
    isFile
      ? 'Open the saved file to put this Yolv into your calendar. 📅'
      : 'Yolv added to your calendar! 📅',
    'success',
  );
}
