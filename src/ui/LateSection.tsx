import { createElement } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { useReading } from '../core/hooks/inTurn';
import { RADIUS } from '../theme';
import { InlineError } from './InlineError';
import { type LoadPart, useLateCode } from './lateCode';
import { SafeSection } from './SafeSection';
import { Skeleton } from './Skeleton';

interface LateSectionProps<P> {
  load: LoadPart<P>;
  given: P;
  /** What is missing, should it not come. */
  label: string;
  /** The height it keeps until then. */
  room?: number;
  /** Of the row that says so. */
  faultStyle?: StyleProp<ViewStyle>;
}

/** A section whose code comes when it is first drawn; it may fail, or come late, without its screen noticing. */
export function LateSection<P extends object>({ load, given, label, room, faultStyle }: LateSectionProps<P>) {
  const { Part, failed, retry } = useLateCode(load);
  useReading(!Part && !failed);
  if (failed) return <InlineError title={`${label} unavailable`} onRetry={retry} style={faultStyle} />;
  if (!Part) return room ? <Skeleton height={room} radius={RADIUS.glass} /> : null;
  return <SafeSection label={label}>{createElement(Part, given)}</SafeSection>;
}
