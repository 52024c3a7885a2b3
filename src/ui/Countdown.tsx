import { type ReactNode, useEffect, useState } from 'react';
import { type TimeLeft, timeLeft } from '../core/time/timeLeft';
import { Text, type TextProps } from './Text';
import { useResumeCount } from './useResumeCount';

export type CountdownProps = Omit<TextProps, 'children'> & {
  to: Date | number;
  /** Turns the time left into text, or into anything else to draw. */
  children: (left: TimeLeft) => ReactNode;
  /** Milliseconds between redraws: a minute is enough where no seconds are shown. */
  every?: number;
};

/** Redraws itself alone, not the screen around it; still once it is over. */
export function Countdown({ to, children, every = 1000, ...text }: CountdownProps) {
  const end = Number(to);
  const [now, setNow] = useState(Date.now);
  const timeRemaining = timeLeft(end, now);
  const resumeCount = useResumeCount();
  // While an Android phone sleeps, its timers stand still.
  useEffect(() => {
    if (resumeCount) setNow(Date.now());
  }, [resumeCount]);

  useEffect(() => {
    // A new end after a long rest: what is shown must not wait for the next tick.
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
