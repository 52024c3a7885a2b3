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
  /** Shown while nobody has used it yet. */
  icon: string;
  /** What the section says to whoever would be the first. */
  invitation: string;
  /** There is something to see, or the viewer is at it: it stands open. */
  isUsed: boolean;
  state?: LoadState;
  onRetry?: () => void;
  count?: SectionHeaderProps['count'];
  action?: SectionHeaderProps['action'];
  /** At the header's right, in place of an action. */
  end?: ReactNode;
  /** At the header's left: the dot of what is live. */
  start?: ReactNode;
  /** Header and content stand in a frame of their own. */
  isPanel?: boolean;
  /** The first tap adds something at once; without it, the tap opens the section. */
  onFirst?: () => void;
  /** At the slim row's right, in place of its sign: a button of its own, or null for a row that only tells. */
  quietEnd?: ReactNode;
  /** Where it was asked for by name it stands open from the start. */
  isAsked?: boolean;
  /** For a section that closes again: whether it stands open, whatever there is to see. */
  fold?: { isOpen: boolean; onChange: (isOpen: boolean) => void };
  children?: ReactNode;
};

/**
 * One section of an event's page. What nobody has used yet is one slim row with its own invitation, which opens on
 * a tap; while it loads it keeps that height. What could not be read says so in one line.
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
  isAsked = false,
  fold,
  children,
}: SectionProps) {
  const colors = useColors();
  /** A button at its end then goes below a long title. */
  const wraps = useIsTextLarge() && !!end && !fold;
  const position = use(SectionPositionContext);
  const [isOpened, setOpened] = useState(isAsked);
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
  // What a pointer lights up reaches from side to side.
  row: { minHeight: 60, paddingHorizontal: SPACING.lg, borderRadius: 0 },
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, marginBottom: SPACING.sm },
  title: { flex: 1, minWidth: 0 },
  wrapped: { flexWrap: 'wrap' },
  whole: { flexBasis: 'auto' },
  flat: { marginTop: 0 },
});
