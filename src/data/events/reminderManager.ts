import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import { eventStart } from '../../core/time/time';
import { queryKey } from '../kit/cacheKeys';
import { hasRow } from '../kit/hasRow';
import { invalidate } from '../kit/invalidate';
import { cachedRead } from '../kit/queryCache';

const MINUTE_MS = 60_000;

export const ReminderManager = {
  /** Stores the user's only reminder for this event. Returns false if its time has already passed. */
  async set(
    userId: string,
    eventId: string,
    eventDate: string,
    eventTime?: string | null,
    minutesBefore = 60,
    now = new Date(),
  ): Promise<boolean> {
    const start = eventStart({ event_date: eventDate, event_time: eventTime });
    if (!start) return false;
    const remindAt = new Date(start.getTime() - minutesBefore * MINUTE_MS);
    if (remindAt <= now) return false;
    const isStored = await callWrite('ReminderManager.set', () =>
      backendClient.from('event_reminders').upsert(
        {
          user_id: userId,
          event_id: eventId,
          remind_at: remindAt.toISOString(),
          minutes_before: minutesBefore,
          sent: false,
        },
        { onConflict: 'user_id,event_id' },
      ),
    );
    if (isStored) invalidate('reminder', { userId });
    return isStored;
  },

  async cancel(userId: string, eventId: string): Promise<boolean> {
    const removed = await callWrite('ReminderManager.cancel', () =>
      backendClient.from('event_reminders').delete().match({ user_id: userId, event_id: eventId }),
    );
    if (removed) invalidate('reminder', { userId });
    return removed;
  },

  hasReminder: (userId: string, eventId: string) =>
    hasRow('ReminderManager.hasReminder', 'event_reminders', { user_id: userId, event_id: eventId }),

  /** Returns the upcoming reminders, next one first. */
  async getUserReminders(userId: string) {
    const rows = await cachedRead(
      queryKey('reminders', userId),
      () =>
        callRead('ReminderManager.getUserReminders', () =>
          backendClient
            .from('event_reminders')
            .select('*, event:events(id, title, event_date, event_time, venue_name)')
            .eq('user_id', userId)
            .eq('sent', false)
            .order('remind_at'),
        ),
      60_000,
    );
    return rows ?? [];
  },
};
