/*
 * Draws the heading above the list of events, with their number, an action to post and a refresh
 * button where CAN_PULL is false. It keeps no state: numbers and handlers come from the caller.
 */
import { StyleSheet, View } from 'react-native';
import { CAN_PULL } from '../device/pull';
import { hasDoor } from '../shell/doors';
import { IconButton } from '../ui/IconButton';
import { SectionHeader } from '../ui/SectionHeader';

interface ListTitleProps {
  count: number;
  hasMore: boolean;
  isRefreshing: boolean;
  onRefresh: () => void;
  onPost: () => void;
}

export function ListTitle({ count, hasMore, isRefreshing, onRefresh, onPost }: ListTitleProps) {
  // A count of 0 shows no number, even if hasMore is set; 20 with more to come shows "20+".
  // Without a postEvent door the header has no action.
  return (
    <View style={styles.row}>
      <SectionHeader
        title="Recent Zuzez"
        count={count ? `${count}${hasMore ? '+' : ''}` : undefined}
        action={hasDoor('postEvent') ? { label: 'Drop a Yolv', onPress: onPost } : undefined}
        style={styles.title}
      />
      {!CAN_PULL && (
        <IconButton
          kind="plain"
          size={36}
          iconSize={16}
          icon="refresh-cw"
          label="Refresh the feed"
          busy={isRefreshing}
          onPress={onRefresh}
          style={styles.refresh}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-end', paddingBottom: 4 },
  title: { flex: 1, minWidth: 0 },
  refresh: { marginRight: -8 },
});
