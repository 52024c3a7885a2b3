import { useEffect, useState } from 'react';

const MINUTE = 60_000;

/** The time, to the minute; it moves on when clocks do. */
export function useMinute() {
  const [now, setNow] = useState(() => new Date());
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout>;
    const tell = () => {
      setNow(new Date());
      timer = setTimeout(tell, MINUTE - (Date.now() % MINUTE));
    };
    // It may have lain hidden for hours.
    tell();
    return () => clearTimeout(timer);
  }, []);
  return now;
}
