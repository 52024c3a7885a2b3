/*
 * Lays out a conversation: the message list fills the space, and below it a foot with notice,
 * reply preview and input follows the keyboard. One draft hook holds the text and the message
 * being answered. The list starts replies and takes failed messages back through it, and the
 * composer changes and sends the text, so both ends work on the same draft.
 */
import { type ReactNode, useRef } from 'react';
import { StyleSheet, type TextInputInstance, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { KeyboardFooter } from '../../device/keyboard';
import { useColors } from '../../theme';
import { useWindow } from '../../ui/useWindow';
import { MessageList, type MessageListProps } from './list/MessageList';
import { MessageComposer } from './MessageComposer';
import { ReplyPreview } from './ReplyPreview';
import { ThreadNoticeBar } from './ThreadNoticeBar';
import type { Thread } from './thread';
import { useMessageDraft } from './useMessageDraft';

/**
 * The picked props are not used here but go to the list unchanged.
 */
interface Props extends Pick<MessageListProps, 'empty' | 'actionsFor' | 'selected' | 'onSelect'> {
  thread: Thread;
  draftKey: string;
  initialText?: string;
  /** Attachment menu above the input. */
  attachments?: (close: () => void) => ReactNode;
  /** Replaces the input. */
  footer?: ReactNode;
}

/** Message list and input of a conversation, for two or more people. */
export function ThreadView({ thread, draftKey, initialText, attachments, footer, ...list }: Props) {
  const colors = useColors();
  const { isWide } = useWindow();
  const insets = useSafeAreaInsets();
  // Shared by the draft hook and the composer, so the hook can reach the mounted input.
  const field = useRef<TextInputInstance>(null);
  // Runs even when `footer` replaces the input, so the list's reply and take-back handlers exist
  // either way.
  const writing = useMessageDraft(field, thread, draftKey, initialText);
  // The notice stands outside the foot and therefore also shows above a custom `footer`.
  const { reason } = thread.input;
  return (
    <>
      <View style={styles.fill}>
        <MessageList thread={thread} onReply={writing.reply} onTakeBack={writing.returnToDraft} {...list} />
      </View>
      <KeyboardFooter>
        {reason && <ThreadNoticeBar {...reason} />}
        <View
          style={[
            styles.foot,
            {
              borderTopColor: colors.line,
              backgroundColor: isWide || thread.isRoom ? colors.surface : colors.background,
              paddingBottom: insets.bottom,
            },
          ]}
        >
          {footer || (
            <>
              {writing.replyTo && (
                <ReplyPreview thread={thread} message={writing.replyTo} onClear={writing.dontReply} />
              )}
              <MessageComposer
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
      </KeyboardFooter>
    </>
  );
}

/**
 * `minHeight: 0` lets the list shrink to the space that is left instead of pushing the foot out.
 */
const styles = StyleSheet.create({
  fill: { flex: 1, minHeight: 0 },
  foot: { borderTopWidth: 1 },
});
