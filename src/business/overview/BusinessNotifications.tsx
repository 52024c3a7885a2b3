/*
 * Turns the notices held by the hub into a list with relative times, all measured against one
 * instant per render.
 */
import { View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { timeAgo } from '../../core/time/ago';
import { InlineError } from '../../ui/InlineError';
import { ListRow } from '../../ui/ListRow';
import { SectionHeader } from '../../ui/SectionHeader';
import type { BusinessHub } from '../hub/businessHub';

/** Latest notifications of the business owner. */
export function BusinessNotifications({ hub }: { hub: BusinessHub }) {
  const now = useMinute().getTime();
  // A missing list is treated as a failure and offers a reload, while an empty one is a normal
  // state and hides the section, heading included. This check must come first, as length cannot be
  // read from a missing list.
  if (!hub.notices) return <InlineError title="Notices unavailable" onRetry={hub.reload} />;
  if (!hub.notices.length) return null;
  return (
    <View>
      <SectionHeader title="💰 Stacks Incoming" />
      <View role="list" aria-label="Stacks Incoming">
        {hub.notices.map(({ id, title, body, created_at }, index) => (
          <View key={id} role="listitem">
            <ListRow
              title={title ?? ''}
              caption={body ?? undefined}
              value={timeAgo(created_at, now)}
              hasDivider={index > 0}
            />
          </View>
        ))}
      </View>
    </View>
  );
}
