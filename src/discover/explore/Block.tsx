import type { ReactNode } from 'react';
import { View } from 'react-native';
import { SPACING } from '../../theme';
import { InlineError } from '../../ui/InlineError';
import { SectionHeader, type SectionHeaderProps } from '../../ui/SectionHeader';

type Props = Pick<SectionHeaderProps, 'title' | 'count' | 'action'> & {
  /** Given when it could not be read anew; what was shown stays. */
  onRetry?: () => void;
  children?: ReactNode;
};

/** One section of the page. */
export function Block({ onRetry, children, ...head }: Props) {
  return (
    <View style={{ gap: SPACING.sm }}>
      <SectionHeader {...head} />
      {onRetry && <InlineError title={`${head.title} unavailable`} onRetry={onRetry} />}
      {children}
    </View>
  );
}
