import { StyleSheet } from 'react-native';
import { useColors } from '../../theme';
import { PersonRow, type PersonRowProps } from '../PersonRow';
import { Text } from '../Text';
import { SlidingRow } from './SlidingRow';

interface RankedRowProps
  extends Pick<PersonRowProps, 'title' | 'caption' | 'mark' | 'side' | 'children' | 'onPress'> {
  rank: number;
  avatar: PersonRowProps['avatar'];
  /** Highlights the user's own row, so that it is easy to find while scrolling. */
  isOwn?: boolean;
  /** Screen reader label of the whole row. */
  label: string;
}

const HIGHLIGHT_OUTSET = 8;

/** A row for a person below the podium. Rank changes are animated. */
export function RankedRow({ rank, avatar, isOwn = false, label, ...row }: RankedRowProps) {
  const colors = useColors();
  return (
    <SlidingRow role="listitem" style={isOwn && styles.above}>
      <PersonRow
        {...row}
        avatar={{ size: 40, ...avatar }}
        start={
          <Text variant="row" color={isOwn ? 'primaryInk' : 'muted'} style={styles.place}>
            {`#${rank}`}
          </Text>
        }
        titleColor={isOwn ? 'primaryInk' : undefined}
        accessibilityLabel={label}
        inset={HIGHLIGHT_OUTSET}
        style={[styles.row, isOwn && { backgroundColor: colors.tint, borderColor: colors.primary }]}
      />
    </SlidingRow>
  );
}

const styles = StyleSheet.create({
  row: {
    minHeight: 64,
    alignContent: 'stretch',
    marginHorizontal: -HIGHLIGHT_OUTSET,
    borderRadius: 14,
    borderWidth: 1.5,
    borderColor: 'transparent',
  },
  above: { zIndex: 1 },
  place: { minWidth: 34, fontVariant: ['tabular-nums'] },
});
