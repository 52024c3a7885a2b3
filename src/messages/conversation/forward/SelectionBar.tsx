/*
 * Shows how many messages are selected and starts forwarding them. Pressing share builds the text
 * and checks its length; only a text that fits is stored, and storing it opens ForwardSheet.
 * Closing that sheet returns to the bar with the selection intact, while Cancel or a successful
 * send ends the selection through onDone.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { showToast } from '../../../core/toast';
import { useAuth } from '../../../shell/session/useAuth';
import { GUTTER, SPACING, useColors } from '../../../theme';
import { Button } from '../../../ui/Button';
import { Text } from '../../../ui/Text';
import type { DirectThread } from '../directThread';
import { ForwardSheet } from './ForwardSheet';
import { forwardText, tooLongProblem } from './forwardText';

interface Props {
  thread: DirectThread;
  selected: ReadonlySet<string>;
  /** Called when the selection ends. */
  onDone: () => void;
}

/** Replaces the input while messages are selected. */
export function SelectionBar({ thread, selected, onDone }: Props) {
  const colors = useColors();
  const { profile } = useAuth();
  // Null keeps the sheet closed. The text is fixed when share is pressed, so messages that arrive
  // or vanish later don't change what is sent.
  const [text, setText] = useState<string | null>(null);
  // Selected messages may have been deleted meanwhile.
  const count = thread.messages.filter(({ id }) => selected.has(id)).length;

  const share = () => {
    // Ids without a message in the thread are skipped here just as in the count, so both agree.
    const selectedText = forwardText(thread, selected, profile?.username);
    const problem = tooLongProblem(selectedText);
    if (problem) showToast(problem, 'error');
    else setText(selectedText);
  };
  return (
    <View style={[styles.bar, { borderTopColor: colors.line }]}>
      <Text variant="label" style={styles.count} accessibilityLiveRegion="polite">
        {count} message(s) selected
      </Text>
      <Button kind="smallQuiet" label="Cancel" onPress={onDone} />
      <Button kind="small" label="Share to..." disabled={!count} onPress={share} />
      {text !== null && (
        <ForwardSheet
          text={text}
          userId={thread.me}
          partnerId={thread.partner.id}
          onDone={onDone}
          onClose={() => setText(null)}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    minHeight: 60,
    paddingHorizontal: GUTTER,
    borderTopWidth: 1,
  },
  count: { flex: 1 },
});
