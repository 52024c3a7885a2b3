import { useEffect, useState } from 'react';
import { ReelsObservers } from '../data/kit/observers';
import { ReelsPreferences } from '../data/reels/reelsPreferences';

/** Returns the viewer's playback settings, updated live. */
export function useReelPreferences() {
  const [preferences, setPreferences] = useState(ReelsPreferences.getPreferences);
  useEffect(() => {
    setPreferences(ReelsPreferences.getPreferences());
    const endChanges = ReelsObservers.subscribe('preference_changed', ({ state }) => setPreferences(state));
    const endLoad = ReelsObservers.subscribe('preferences_loaded', setPreferences);
    return () => {
      endChanges();
      endLoad();
    };
  }, []);
  return preferences;
}
