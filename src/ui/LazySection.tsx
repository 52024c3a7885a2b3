import { createElement } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { usePendingSection } from '../core/hooks/revealOrder';
import { RADIUS } from '../theme';
import { InlineError } from './InlineError';
import { type LoadComponent, useLazyComponent } from './lazyComponent';
import { SafeSection } from './SafeSection';
import { Skeleton } from './Skeleton';

interface LazySectionProps<P> {
  load: LoadComponent<P>;
  props: P;
  /** What is missing, should it not come. */
  label: string;
  /** The height it keeps until then. */
  placeholderHeight?: number;
  /** Of the row that says so. */
  errorStyle?: StyleProp<ViewStyle>;
}

/** A section whose code comes when it is first drawn; it may fail, or come late, without its screen noticing. */
export function LazySection<P extends object>({
  load,
  props,
  label,
  placeholderHeight,
  errorStyle,
}: LazySectionProps<P>) {
  const { Part, failed, retry } = useLazyComponent(load);
  usePendingSection(!Part && !failed);
  if (failed) return <InlineError title={`${label} unavailable`} onRetry={retry} style={errorStyle} />;
  if (!Part) return placeholderHeight ? <Skeleton height={placeholderHeight} radius={RADIUS.glass} /> : null;
  return <SafeSection label={label}>{createElement(Part, props)}</SafeSection>;
}
