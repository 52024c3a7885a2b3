import { StyleSheet, View } from 'react-native';
import type { Poll } from '../../data/events/night/polls';
import { ReportButton } from '../../eventkit/ReportButton';
import { useColors } from '../../theme';
import { IconButton } from '../../ui/IconButton';

interface Props {
  poll: Poll;
  /** Omitted if the viewer can't delete the poll. */
  onRemove?: () => void;
}

/** Button in a poll's header: deletes it with the right permission, otherwise reports it. */
export function PollActionButton({ poll: { id, question }, onRemove }: Props) {
  const colors = useColors();
  return (
    <View style={styles.deed}>
      {onRemove ? (
        <IconButton
          kind="plain"
          icon="trash-2"
          iconSize={18}
          size={36}
          label={`Delete poll ${question}`}
          color={colors.ink(colors.danger)}
          onPress={onRemove}
        />
      ) : (
        <ReportButton kind="poll" id={id} subject={`poll ${question}`} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({ deed: { marginVertical: -4, marginRight: -8 } });
