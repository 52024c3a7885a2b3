import { EmptyState, type EmptyStateProps } from '../ui/EmptyState';
import { openSignIn } from './screens';

/** What stands before a guest where members read of people. */
export const MembersOnly = ({
  title = 'Members only',
  ...props
}: Omit<EmptyStateProps, 'action' | 'title'> & { title?: string }) => (
  <EmptyState title={title} {...props} action={{ label: 'Sign in', onPress: () => openSignIn() }} />
);
