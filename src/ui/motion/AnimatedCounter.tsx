import { useEffect, useRef, useState } from 'react';
import { MOTION } from '../../theme';
import { Text, type TextProps } from '../Text';
import { useReducedMotion } from '../useReducedMotion';

export type AnimatedCounterProps = Omit<TextProps, 'children'> & {
  value?: number;
  format?: (count: number) => string;
};

/** A number that counts up or down to its new value. */
export function AnimatedCounter({
  value = 0,
  format = String,
  variant = 'number',
  ...rest
}: AnimatedCounterProps) {
  const reduced = useReducedMotion();
  const [count, setCount] = useState(value);
  const displayedValue = useRef(value);

  useEffect(() => {
    const from = displayedValue.current;
    if (from === value) return;
    const show = (next: number) => {
      displayedValue.current = next;
      setCount(next);
    };
    if (reduced) return show(value);
    const start = Date.now();
    let frame = 0;
    const run = () => {
      const left = 1 - Math.min((Date.now() - start) / MOTION.countUp, 1);
      show(left ? Math.round(from + (value - from) * (1 - left ** 3)) : value);
      if (left) frame = requestAnimationFrame(run);
    };
    frame = requestAnimationFrame(run);
    return () => cancelAnimationFrame(frame);
  }, [value, reduced]);

  return (
    <Text variant={variant} {...rest}>
      {format(count)}
    </Text>
  );
}
