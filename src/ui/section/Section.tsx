import { type ReactNode, use, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Icon } from '../Icon';
import { IconButton } from '../IconButton';
import { InlineError } from '../InlineError';
import { ListRow } from '../ListRow';
import type { LoadState } from '../ListStates';
import { SectionHeader, type SectionHeaderProps } from '../SectionHeader';
import { useIsTextLarge } from '../useIsTextLarge';
import { SectionPositionContext } from './sectionNeighbors';

export type SectionProps = {
  title: string;
  /** Icon of the slim row that represents an unused section. */
  icon: string;
  /** Text that invites the first user to contribute. */
  invitation: string;
  /** The section has content or the user is adding some, so it is expanded. */
  isUsed: boolean;
  state?: LoadState;
  onRetry?: () => void;
  count?: SectionHeaderProps['count'];
  action?: SectionHeaderProps['action'];
  /** Replaces the action at the right of the header. */
  end?: ReactNode;
  /** Content at the left of the header, such as the live dot. */
  start?: ReactNode;
  /** Draws a frame around header and content. */
  isPanel?: boolean;
  /**
   * Called when an unused section is tapped, to add the first entry directly. Without it, the tap expands the
   * section.
   */
  onFirst?: () => void;
  /** Replaces the icon of the collapsed row: a button, or null for a row without an action. */
  quietEnd?: ReactNode;
  /** Expands the section initially, because a link refers to it. */
  isLinked?: boolean;
  /** Makes the section collapsible and controls whether it is expanded. */
  fold?: { isOpen: boolean; onChange: (isOpen: boolean) => void };
  children?: ReactNode;
};

/**
 * A section of an event page. An unused section is a slim row with an invitation, and expands on tap. A
 * loading section has the height of that row, and errors take one line.
 */
export function Section({
  title,
  icon,
  invitation,
  isUsed,
  state = 'ready',
  onRetry,
  count,
  action,
  end,
  start,
  isPanel = false,
  onFirst,
  quietEnd,
  isLinked = false,
  fold,
  children,
}: SectionProps) {
  const colors = useColors();
  /** With large text, a button at the end moves below the title. */
  const wraps = useIsTextLarge() && !!end && !fold;
  const position = use(SectionPositionContext);
  const [isOpened, setOpened] = useState(isLinked);
  const hasFailed = state === 'error' && !isUsed;
  const isOpen = fold ? fold.isOpen : isUsed || isOpened;
  const isQuiet = !isOpen && !hasFailed;
  const open = () => (fold ? fold.onChange(true) : setOpened(true));
  const setQuiet = position?.setQuiet;
  useEffect(() => setQuiet?.(isQuiet), [setQuiet, isQuiet]);
  const onReady = position?.onReady;
  const isReady = state !== 'loading';
  useEffect(() => {
    if (isReady) onReady?.(isQuiet);
  }, [onReady, isReady, isQuiet]);

  if (hasFailed) return <InlineError title={`${title} unavailable`} onRetry={onRetry} />;
  if (isQuiet) {
    const { joinsAbove, joinsBelow } = position ?? {};
    return (
      <View
        style={[
          styles.panel,
          { backgroundColor: colors.surface, borderColor: colors.edge },
          joinsAbove ? styles.below : { borderTopColor: colors.edgeTop },
          joinsBelow && styles.above,
        ]}
      >
        <ListRow
          icon={icon}
          title={title}
          caption={state === 'loading' ? ' ' : invitation}
          hasDivider={joinsAbove}
          chevron={false}
          value={count === undefined ? undefined : `${count}`}
          end={
            quietEnd !== undefined ? (
              quietEnd
            ) : (
              <Icon
                name={onFirst ? 'plus' : 'chevron-down'}
                size={onFirst ? 22 : 18}
                color={onFirst ? 'primaryInk' : 'muted'}
              />
            )
          }
          onPress={quietEnd !== undefined || state === 'loading' ? undefined : (onFirst ?? open)}
          style={styles.row}
        />
      </View>
    );
  }
  return (
    <View
      role="region"
      aria-label={title}
      style={
        isPanel && [
          styles.framed,
          { backgroundColor: colors.surface, borderColor: colors.edge, borderTopColor: colors.edgeTop },
        ]
      }
    >
      <View style={[styles.head, wraps && styles.wrapped]}>
        {start}
        <View style={[styles.title, wraps && styles.whole]}>
          <SectionHeader title={title} count={count} action={action} style={styles.flat} />
        </View>
        {end}
        {fold && (
          <IconButton
            kind="plain"
            icon="chevron-up"
            iconSize={18}
            label={`Close ${title}`}
            color={colors.muted}
            onPress={() => fold.onChange(false)}
          />
        )}
      </View>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { borderWidth: 1, borderRadius: RADIUS.card, overflow: 'hidden' },
  above: { borderBottomWidth: 0, borderBottomLeftRadius: 0, borderBottomRightRadius: 0 },
  below: { borderTopWidth: 0, borderTopLeftRadius: 0, borderTopRightRadius: 0 },
  framed: { borderWidth: 1, borderRadius: RADIUS.glass, padding: SPACING.md },
  // No rounded corners, so that the hover colour fills the panel's width.
  row: { minHeight: 60, paddingHorizontal: SPACING.lg, borderRadius: 0 },
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, marginBottom: SPACING.sm },
  title: { flex: 1, minWidth: 0 },
  wrapped: { flexWrap: 'wrap' },
  whole: { flexBasis: 'auto' },
  flat: { marginTop: 0 },
});
