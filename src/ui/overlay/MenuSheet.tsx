/*
 * Lists choices in a sheet and reports the chosen item's key through `onResult`, or null when the
 * sheet is closed without a choice. It keeps no state of its own.
 */
import { StyleSheet, View } from 'react-native';
import { SPACING, useColors } from '../../theme';
import { ListRow } from '../ListRow';
import { Text } from '../Text';
import type { MenuOptions } from './prompts';
import { Sheet } from './Sheet';

/**
 * Each `key` serves both as the React key and as the result, so keys must be unique within
 * `items`.
 */
export function MenuSheet({
  title,
  message,
  items,
  onResult,
}: MenuOptions & { onResult: (key: string | null) => void }) {
  const colors = useColors();
  // Without a title, the sheet is still labelled "Menu". An empty message renders nothing.
  return (
    <Sheet title={title} label={title ?? 'Menu'} maxHeight={0.7} onClose={() => onResult(null)}>
      {!!message && (
        <Text variant="cardBody" color="muted" style={styles.message}>
          {message}
        </Text>
      )}
      <View accessibilityRole="menu">
        {items.map((item) => (
          <ListRow
            key={item.key}
            role="menuitem"
            title={item.label}
            caption={item.caption}
            icon={item.icon}
            material={item.material}
            color={item.danger ? colors.ink(colors.danger) : undefined}
            disabled={item.disabled}
            selected={item.selected}
            chevron={false}
            onPress={() => onResult(item.key)}
          />
        ))}
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  message: { marginBottom: SPACING.sm },
});
