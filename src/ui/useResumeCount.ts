import { useEffect, useState } from 'react';
import { AppState } from 'react-native';

/** Returns how often the app has returned to the foreground. */
export function useResumeCount() {
  const [resumeCount, setResumeCount] = useState(0);
  useEffect(() => {
    const listener = AppState.addEventListener(
      'change',
      (state) => state === 'active' && setResumeCount((now) => now + 1),
    );
    return () => listener.remove();
  }, []);
  return resumeCount;
}
