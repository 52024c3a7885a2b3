import { type ReactNode, useEffect, useState } from 'react';
import { type TimeLeft, timeLeft } from '../core/time/timeLeft';
import { Text, type TextProps } from './Text';
import { useResumeCount } from './useResumeCount';

export type CountdownProps = Omit<TextProps, 'children'> & {
  to: Date | number;
  /** Renders the remaining time, as text or any element. */
  children: (remaining: TimeLeft) => ReactNode;
  /** Milliseconds between updates. A minute is enough if no seconds are shown. */
  every?: number;
};

/** A countdown that re-renders only itself and stops at the end. */
export function Countdown({ to, children, every = 1000, ...text }: CountdownProps) {
  const end = Number(to);
  const [now, setNow] = useState(Date.now);
  const timeRemaining = timeLeft(end, now);
  const resumeCount = useResumeCount();
  // Android stops timers while the phone sleeps.
  useEffect(() => {
    if (resumeCount) setNow(Date.now());
  }, [resumeCount]);

  useEffect(() => {
    // The end may change after the last tick, so update immediately.
    if (Date.now() - now >= 1000) setNow(Date.now());
    if (Date.now() >= end) return;
    const timer = setInterval(() => {
      setNow(Date.now());
      if (Date.now() >= end) clearInterval(timer);
    }, every);
    return () => clearInterval(timer);
  }, [end, every]);

  const content = children(timeRemaining);
  if (typeof content !== 'string' && typeof content !== 'number') return content;
  return <Text {...text}>{content}</Text>;
}
