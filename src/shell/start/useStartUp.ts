import { useEffect, useEffectEvent, useRef } from 'react';
import { shortBreak } from '../../core/backend/backAgain';
import { followPlans } from '../../data/events/door/followPlans';
import { EVENT_MARKS, OwnDevices } from '../../data/kit/ownDevices';
import { whenBack } from '../../device/network/connection';
import { LocationService } from '../../device/place/locationService';
import { viewerPlace } from '../../device/place/viewerPlace';
import { useTheme } from '../../theme';
import { useIdentity } from '../identity/useIdentity';
import { useAuth } from '../session/useAuth';
import { prewarmSections } from './prewarmSections';

const DIGEST_MS = 4000;
const POSITION_MS = 6000;
const TICKETS_MS = 8000;

const quietly = (work: Promise<unknown>) => void work.catch(() => {});

/**
 * What happens by itself after the app has opened; nothing waits for it, and no failure is shown. What the tabs need
 * can wait while an event `isAlone`.
 */
export function useStartUp(isAlone: boolean) {
  const { user, profile, loading } = useAuth();
  const { applyNeuralTheme } = useTheme();
  const identity = useIdentity();
  const userId = user?.id ?? null;
  const greeted = useRef<string | null>(null);

  const raiseGlow = useEffectEvent(async (id: string) => {
    const { VibeEconomyEngine, ROYAL_THRESHOLD } = await import('../../data/economy/vibeEconomyEngine');
    const { isRoyal, equity } = await VibeEconomyEngine.getSovereignStatus(id);
    if (isRoyal) applyNeuralTheme({ glowIntensity: Math.min(1, equity / ROYAL_THRESHOLD) * 0.5 });
  });

  const findPosition = useEffectEvent(async (id: string | null) => {
    if (!(await LocationService.isAllowed())) return;
    const fix = await LocationService.requestAndGet();
    const shown = fix && id && !identity.loading && identity.applyLocationPrivacy(fix.lat, fix.lon);
    if (shown && id === userId) await LocationService.saveToProfile(id, shown.lat, shown.lon);
  });

  useEffect(() => {
    if (!loading && !isAlone) prewarmSections({ userId });
  }, [userId, loading, isAlone]);

  useEffect(() => {
    if (loading) return;
    const timer = setTimeout(() => quietly(findPosition(userId)), POSITION_MS);
    return () => clearTimeout(timer);
  }, [userId, loading]);

  const { city, lat, lon } = profile ?? {};
  const isKnown = !!profile;
  useEffect(() => {
    if (isKnown) quietly(viewerPlace.livesIn({ city, lat, lon }));
  }, [isKnown, city, lat, lon]);

  // At the door there may be no signal. An app stays open for days: tickets come from other devices meanwhile, come near, or
  // were booked without an answer.
  useEffect(() => {
    if (!userId) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    // Begun anew each time, a line that comes and goes would put it off for good.
    const keepTickets = () => {
      timer ??= setTimeout(() => {
        timer = undefined;
        quietly(
          import('../../data/events/door/ticketManager').then(({ TicketManager }) =>
            TicketManager.keepSoon(userId),
          ),
        );
      }, TICKETS_MS);
    };
    keepTickets();
    const ends = [
      whenBack(keepTickets),
      shortBreak.watch(keepTickets),
      followPlans(userId),
      OwnDevices.watch(({ about }) => about === EVENT_MARKS && keepTickets()),
    ];
    return () => {
      clearTimeout(timer);
      for (const end of ends) end();
    };
  }, [userId]);

  useEffect(() => {
    if (!userId || greeted.current === userId) return;
    greeted.current = userId;
    quietly(raiseGlow(userId));
    setTimeout(
      () =>
        quietly(
          import('../../data/notifications/missedDigest').then(({ maybeSendMissedDigest }) =>
            maybeSendMissedDigest({ id: userId }),
          ),
        ),
      DIGEST_MS,
    );
  }, [userId]);
}
