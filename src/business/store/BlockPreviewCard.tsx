/*
 * Shows one block of a store page as a list item: a row with its type and edit controls, then the
 * block's content. The card keeps no state; each press goes to a callback, and the parent passes
 * new props once the page has changed. In preview mode the control row is not rendered and only
 * the content stays.
 */
import { StyleSheet, View } from 'react-native';
import type { PageBlock } from '../../data/business/storeManager';
import { SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { Text } from '../../ui/Text';
import { BlockPreview } from './BlockPreview';
import { toBlockConfig } from './blockConfig';
import { findBlockType } from './blockTypes';

interface BlockPreviewCardProps {
  block: PageBlock;
  /**
   * Decides the dividing line and the arrows: the first card has no line above it and no up arrow,
   * the last has no down arrow. A lone block is both first and last, so it shows neither arrow.
   */
  isFirst: boolean;
  isLast: boolean;
  /** Hides the edit controls, as for visitors. */
  isPreview: boolean;
  onEdit: () => void;
  onDelete: () => void;
  /**
   * Gets -1 for one place up and 1 for one place down.
   */
  onMove: (by: -1 | 1) => void;
}

export function BlockPreviewCard(props: BlockPreviewCardProps) {
  const { block, isFirst, isLast, isPreview, onEdit, onDelete, onMove } = props;
  const colors = useColors();
  // Undefined for a type that BLOCK_TYPES lacks. The card still renders then, with a square icon,
  // no caption and "block" in the button labels, as in "Move block up", so such a block can still
  // be moved or deleted.
  const kind = findBlockType(block.block_type);
  const name = kind?.label ?? 'block';
  // Without `as const`, `kind` would widen to string, which a prop limited to fixed words rejects.
  const button = { kind: 'plain' as const, iconSize: 19 };
  return (
    <View
      role="listitem"
      style={[
        styles.block,
        !isFirst && { borderTopWidth: 1, borderColor: colors.line },
        !block.visible && styles.hidden,
      ]}
    >
      {!isPreview && (
        <View style={styles.head}>
          <Icon name={kind?.icon ?? 'square'} size={17} color="primaryInk" />
          <Text variant="label" color="primaryInk" numberOfLines={1} style={styles.name}>
            {kind?.label}
          </Text>
          {/* Reserves the space of a hidden arrow, so that the other controls don't move. */}
          <View style={styles.place}>
            {!isFirst && (
              <IconButton
                {...button}
                icon="chevron-up"
                color={colors.muted}
                label={`Move ${name} up`}
                onPress={() => onMove(-1)}
              />
            )}
          </View>
          <View style={styles.place}>
            {!isLast && (
              <IconButton
                {...button}
                icon="chevron-down"
                color={colors.muted}
                label={`Move ${name} down`}
                onPress={() => onMove(1)}
              />
            )}
          </View>
          <IconButton
            {...button}
            icon="edit-2"
            color={colors.primaryInk}
            label={`Edit ${name}`}
            onPress={onEdit}
          />
          <IconButton
            {...button}
            icon="trash-2"
            color={colors.ink(colors.danger)}
            label={`Delete ${name}`}
            onPress={onDelete}
          />
        </View>
      )}
      <BlockPreview type={block.block_type} config={toBlockConfig(block.config)} />
    </View>
  );
}

const styles = StyleSheet.create({
  block: { padding: SPACING.md, gap: SPACING.xs },
  hidden: { opacity: 0.5 },
  head: {
    height: 46,
    marginTop: -SPACING.sm,
    marginRight: -SPACING.sm,
    flexDirection: 'row',
    alignItems: 'center',
  },
  name: { flex: 1, minWidth: 0, marginLeft: SPACING.sm },
  place: { width: 44 },
});
