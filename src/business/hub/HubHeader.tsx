/*
 * Top bar of the loaded dashboard, with the way back, the business name, an unread count and
 * access to the profile form. It reads everything from `hub` and keeps only whether the form is
 * open; saving there calls `hub.reload`, which brings the new name back here.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { Badge } from '../../ui/Badge';
import { IconButton } from '../../ui/IconButton';
import { Text } from '../../ui/Text';
import { BusinessForm } from '../profile/BusinessForm';
import type { BusinessHub } from './businessHub';

/** Shows the business name and the number of unread notifications; opens the profile form. */
export function HubHeader({ hub, onClose }: { hub: BusinessHub; onClose: () => void }) {
  // The form is mounted only while this is true, so closing it discards unsaved input.
  const [isEditing, setEditing] = useState(false);
  const { business, notices, userId, reload } = hub;
  // Notices that failed to load count as 0, which hides the badge. Only notices held by the hub
  // are counted, and it requests them with a limit of 10.
  const unread = notices?.filter(({ read }) => !read).length ?? 0;
  return (
    <View style={styles.bar}>
      <IconButton icon="arrow-left" label="Back" kind="plain" iconSize={22} onPress={onClose} />
      <Text variant="title" numberOfLines={1} style={styles.name}>
        {business.business_name}
      </Text>
      <View style={styles.count}>
        {unread > 0 && (
          <View role="img" aria-label={`${unread} new ${unread === 1 ? 'notice' : 'notices'}`}>
            <Badge count={unread} />
          </View>
        )}
      </View>
      <IconButton
        icon="settings"
        label="Business profile"
        kind="plain"
        iconSize={22}
        onPress={() => setEditing(true)}
      />
      {isEditing && (
        <BusinessForm
          userId={userId}
          business={business}
          onClose={() => setEditing(false)}
          onSaved={reload}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { minHeight: 52, flexDirection: 'row', alignItems: 'center', paddingHorizontal: 4, gap: SPACING.xs },
  name: { flexShrink: 1, fontSize: 20 },
  // Keeps its width; long business names are cut off instead.
  count: { flexGrow: 1, alignItems: 'flex-start', paddingLeft: SPACING.xs },
});
