import { EmptyState, type EmptyStateProps } from '../ui/EmptyState';
import { openSignIn } from './screens';

/** Shown to signed-out users in place of content about other people. */
export const MembersOnly = ({
  title = 'Members only',
  ...props
}: Omit<EmptyStateProps, 'action' | 'title'> & { title?: string }) => (
  <EmptyState title={title} {...props} action={{ label: 'Sign in', onPress: () => openSignIn() }} />
);
