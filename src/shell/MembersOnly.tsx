import { EmptyState, type EmptyStateProps } from '../ui/EmptyState';
import { openSignIn } from './doors';

/** What stands before a guest where members read of people. */
export const MembersOnly = ({
  title = 'Members only',
  ...given
}: Omit<EmptyStateProps, 'action' | 'title'> & { title?: string }) => (
  <EmptyState title={title} {...given} action={{ label: 'Sign in', onPress: () => openSignIn() }} />
);
