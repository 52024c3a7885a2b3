import { type ReactNode, useRef } from 'react';
import { StyleSheet, type TextInputInstance, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { OnKeyboard } from '../../device/keyboard';
import { useRoles } from '../../theme';
import { useWindow } from '../../ui/useWindow';
import { Composer } from './Composer';
import { MessageList, type MessageListProps } from './list/MessageList';
import { ReplyPreview } from './ReplyPreview';
import { ThreadBar } from './ThreadBar';
import type { Thread } from './thread';
import { useWriting } from './useWriting';

interface Props extends Pick<MessageListProps, 'empty' | 'actsFor' | 'selected' | 'onSelect'> {
  thread: Thread;
  /** Where this device keeps what is being written. */
  draft: string;
  initialText?: string;
  /** What can be sent besides words, above the input. */
  attachments?: (close: () => void) => ReactNode;
  /** In place of the input. */
  foot?: ReactNode;
}

/**
 * A conversation below its header, of two people or of many: what was written, and where one writes. Its test shows a
 * whole one over a small source.
 */
export function ThreadView({ thread, draft, initialText, attachments, foot, ...list }: Props) {
  const roles = useRoles();
  const { wide } = useWindow();
  const insets = useSafeAreaInsets();
  const field = useRef<TextInputInstance>(null);
  const writing = useWriting(field, thread, draft, initialText);
  const { why } = thread.input;
  return (
    <>
      <View style={styles.fill}>
        <MessageList thread={thread} onReply={writing.reply} onTakeBack={writing.takeBack} {...list} />
      </View>
      <OnKeyboard>
        {why && <ThreadBar {...why} />}
        <View
          style={[
            styles.foot,
            {
              borderTopColor: roles.line,
              backgroundColor: wide || thread.isRoom ? roles.surface : roles.background,
              paddingBottom: insets.bottom,
            },
          ]}
        >
          {foot || (
            <>
              {writing.replyTo && (
                <ReplyPreview thread={thread} message={writing.replyTo} onClear={writing.dontReply} />
              )}
              <Composer
                ref={field}
                input={thread.input}
                text={writing.text}
                onChange={writing.change}
                onSend={writing.send}
                attachments={attachments}
              />
            </>
          )}
        </View>
      </OnKeyboard>
    </>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1, minHeight: 0 },
  foot: { borderTopWidth: 1 },
});
