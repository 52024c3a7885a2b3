import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { AppState } from 'react-native';
import { localDay } from '../../core/time/time';
import { RetentionManager } from '../../data/progress/retentionManager';
import { useAuth } from '../session/useAuth';
import type { TabKey } from '../tabs';
import { watchVisibleScreen } from '../visibleScreen';

/** Counts each day of use for the user's streak, even if the app stays open for days. */
export function useStreak(tab: TabKey) {
  const { user, profile, refreshProfile } = useAuth();
  const userId = user?.id;
  const countedVisit = useRef('');
  const [streak, setStreak] = useState<number | null>(null);

  const count = useEffectEvent(async () => {
    const visit = `${userId}:${localDay()}`;
    if (!userId || countedVisit.current === visit || AppState.currentState === 'background') return;
    countedVisit.current = visit;
    const result = await RetentionManager.logSession(userId);
    if (result) setStreak(result.current_streak);
    else if (countedVisit.current === visit) countedVisit.current = '';
  });
  useEffect(() => void count(), [userId, tab]);
  useEffect(() => watchVisibleScreen(() => void count()), []);

  // The profile may have been read just before, or another device may have counted.
  const compare = useEffectEvent(() => {
    if (!profile || streak === null) return;
    setStreak(null);
    if (profile.current_streak !== streak) void refreshProfile();
  });
  useEffect(() => compare(), [profile, streak]);
}
