/*
 * Schedules the work that follows app start, in separate effects that each wait for what they
 * need: a finished sign-in check, a user id, a loaded profile or visible tabs. Most of it is
 * delayed by a few seconds, and its promises go through `ignoreErrors`, so a failed task affects
 * no other. Heavy modules are imported only when their task runs. Effects that hold timers or
 * subscriptions release them when the user changes or the component unmounts, and then start again
 * for the new user.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import { requestsRecovered } from '../../core/backend/connectionSignals';
import { runWhenIdle } from '../../core/whenIdle';
import { watchTicketChanges } from '../../data/events/door/watchTicketChanges';
import { DeviceSync, EVENT_STATUS_TOPIC } from '../../data/kit/deviceSync';
import { onReconnect } from '../../device/network/connection';
import { NetworkMonitor } from '../../device/network/networkMonitor';
import { LocationService } from '../../device/place/locationService';
import { viewerLocation } from '../../device/place/viewerLocation';
import { useTheme } from '../../theme';
import { useIdentity } from '../identity/useIdentity';
import { useAuth } from '../session/useAuth';
import { prewarmSections } from './prewarmSections';

const DIGEST_DELAY_MS = 4000;
const PROMPT_DELAY_MS = 4000;
const LOCATION_DELAY_MS = 6000;
const TICKETS_DELAY_MS = 8000;

const ignoreErrors = (work: Promise<unknown>) => void work.catch(() => {});

/** Loads the prompt's code early, so that prompts also open offline. Skipped on metered connections. */
async function preloadPrompt() {
  if (!(await NetworkMonitor.isMetered())) await import('../../ui/overlay/PromptSheet');
}

/**
 * Runs background tasks after startup, without showing errors. The tasks for the tabs wait while `defersTabs`
 * is true.
 */
export function useStartupTasks(defersTabs: boolean) {
  const { user, profile, loading } = useAuth();
  const { applyNeuralTheme } = useTheme();
  const identity = useIdentity();
  const userId = user?.id ?? null;
  const greetedUserId = useRef<string | null>(null);

  const raiseGlow = useEffectEvent(async (id: string) => {
    const { VibeEconomyEngine, ROYAL_THRESHOLD } = await import('../../data/economy/vibeEconomyEngine');
    const { isRoyal, equity } = await VibeEconomyEngine.getSovereignStatus(id);
    // The glow grows with equity and stops at 0.5: half the threshold gives 0.25, and twice the
    // threshold still gives 0.5.
    if (isRoyal) applyNeuralTheme({ glowIntensity: Math.min(1, equity / ROYAL_THRESHOLD) * 0.5 });
  });

  // As an effect event it reads the `identity` of the latest render when the timer fires, so
  // privacy settings that loaded during the delay count. The position is requested for guests too,
  // but saved only with a user id, loaded privacy settings and a position that they let through.
  const findPosition = useEffectEvent(async (id: string | null) => {
    if (!(await LocationService.isAllowed())) return;
    const fix = await LocationService.requestAndGet();
    const sharedPosition = fix && id && !identity.loading && identity.applyLocationPrivacy(fix.lat, fix.lon);
    if (sharedPosition && id === userId)
      await LocationService.saveToProfile(id, sharedPosition.lat, sharedPosition.lon);
  });

  // The effect returns what `runWhenIdle` returns, which React calls as the cleanup on unmount.
  useEffect(() => runWhenIdle(() => ignoreErrors(preloadPrompt()), PROMPT_DELAY_MS), []);

  useEffect(() => {
    if (!loading && !defersTabs) prewarmSections({ userId });
  }, [userId, loading, defersTabs]);

  useEffect(() => {
    if (loading) return;
    const timer = setTimeout(() => ignoreErrors(findPosition(userId)), LOCATION_DELAY_MS);
    return () => clearTimeout(timer);
  }, [userId, loading]);

  const { city, lat, lon } = profile ?? {};
  // Tells a missing profile from one without a place. The effect depends on the single fields, so
  // a refreshed profile with equal values doesn't set the location again.
  const isKnown = !!profile;
  useEffect(() => {
    if (isKnown) ignoreErrors(viewerLocation.setProfileLocation({ city, lat, lon }));
  }, [isKnown, city, lat, lon]);

  // Saves tickets for offline use, because there may be no signal at the entrance. Repeated while the app is
  // open: tickets may come from other devices, or from bookings without a response.
  useEffect(() => {
    if (!userId) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    // Don't restart the timer: an unstable connection would postpone it forever.
    const scheduleTicketSave = () => {
      timer ??= setTimeout(() => {
        // Cleared before the save starts, so that a signal during the save can schedule another
        // one.
        timer = undefined;
        ignoreErrors(
          import('../../data/events/door/ticketManager').then(({ TicketManager }) =>
            TicketManager.cacheUpcoming(userId),
          ),
        );
      }, TICKETS_DELAY_MS);
    };
    scheduleTicketSave();
    const unsubscribers = [
      onReconnect(scheduleTicketSave),
      requestsRecovered.watch(scheduleTicketSave),
      watchTicketChanges(userId),
      DeviceSync.watch(({ about }) => about === EVENT_STATUS_TOPIC && scheduleTicketSave()),
    ];
    return () => {
      // Drops a pending save, which would otherwise still run for the previous user id.
      clearTimeout(timer);
      for (const unsubscribe of unsubscribers) unsubscribe();
    };
  }, [userId]);

  useEffect(() => {
    // The ref remembers the last user greeted, so the glow and the digest aren't started twice in
    // a row for the same id.
    if (!userId || greetedUserId.current === userId) return;
    greetedUserId.current = userId;
    ignoreErrors(raiseGlow(userId));
    setTimeout(
      () =>
        ignoreErrors(
          import('../../data/notifications/missedDigest').then(({ maybeSendMissedDigest }) =>
            maybeSendMissedDigest({ id: userId }),
          ),
        ),
      DIGEST_DELAY_MS,
    );
  }, [userId]);
}
