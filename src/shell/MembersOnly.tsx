import { EmptyState, type EmptyStateProps } from '../ui/EmptyState';
import { openSignIn } from './screens';

/** Shown to guests in place of content about other people. */
export const MembersOnly = ({
  title = 'Members only',
  ...props
}: Omit<EmptyStateProps, 'action' | 'title'> & { title?: string }) => (
  <EmptyState title={title} {...props} action={{ label: 'Sign in', onPress: () => openSignIn() }} />
);
