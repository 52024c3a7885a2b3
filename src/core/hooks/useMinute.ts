import { useEffect, useState } from 'react';
import { AppState } from 'react-native';

const MINUTE = 60_000;
const minuteOf = (time: number) => Math.floor(time / MINUTE);

/** The time, to the minute; it moves on when clocks do. */
export function useMinute() {
  const [now, setNow] = useState(() => new Date());
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const tell = () => {
      clearTimeout(timer);
      // In the same minute a long list of rows is not drawn a second time.
      setNow((before) => (minuteOf(Number(before)) === minuteOf(Date.now()) ? before : new Date()));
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
