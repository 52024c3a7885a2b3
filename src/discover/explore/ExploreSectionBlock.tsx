import { Children, type ReactNode } from 'react';
import { View } from 'react-native';
import { SPACING } from '../../theme';
import { InlineError } from '../../ui/InlineError';
import { SectionHeader, type SectionHeaderProps } from '../../ui/SectionHeader';

type Props = Pick<SectionHeaderProps, 'title' | 'count' | 'action'> & {
  /** Adds an error message with a retry button. Earlier content stays visible. */
  onRetry?: () => void;
  children?: ReactNode;
};

/** Section of the Explore page. */
export function ExploreBlock({ onRetry, children, ...headerProps }: Props) {
  const hasContent = Children.toArray(children).length > 0;
  return (
    <View style={{ gap: SPACING.sm }}>
      <SectionHeader {...headerProps} />
      {onRetry && (
        <InlineError
          title={hasContent ? 'Could not look for new events' : `${headerProps.title} unavailable`}
          onRetry={onRetry}
        />
      )}
      {children}
    </View>
  );
}
