import { useEffect, useState } from 'react';
import { AppState } from 'react-native';

const MINUTE = 60_000;

/** The time, to the minute; it moves on when clocks do. */
export function useMinute() {
  const [now, setNow] = useState(() => new Date());
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const tell = () => {
      clearTimeout(timer);
      setNow(new Date());
      timer = setTimeout(tell, MINUTE - (Date.now() % MINUTE));
    };
    // It may have lain hidden for hours.
    tell();
    // While an Android phone sleeps, its timers stand still.
    const app = AppState.addEventListener('change', (state) => state === 'active' && tell());
    return () => {
      clearTimeout(timer);
      app.remove();
    };
  }, []);
  return now;
}
