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
  /** Name of the section in the error message. */
  label: string;
  /** Height of the placeholder while loading. */
  placeholderHeight?: number;
  /** Style of the error row. */
  errorStyle?: StyleProp<ViewStyle>;
}

/** A section that loads its code on first render. Errors stay inside the section. */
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
