import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { alpha, blendOver, MAX_LIST_FONT_SCALE, RADIUS, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

interface TopLineRowProps {
  /** Accent color on a neutral background. */
  color: string;
  icon?: string;
  title?: string;
  /** Limited to two lines, or to one if there is a title or caption. */
  text: ReactNode;
  caption?: string;
  /** Handles a tap on the text. `isOpen` is set if it expands content below. */
  press?: { label?: string; isOpen?: boolean; onPress: () => void };
  action?: { label: string; accessibilityLabel?: string; icon?: string; onPress: () => void };
  close?: { label: string; onPress: () => void };
  /** Rendered on top of the row. */
  children?: ReactNode;
}

/** Lays out a message in the top line above the first card. */
export function TopLineRow(props: TopLineRowProps) {
  const { color, icon, title, text, caption, press, action, close, children } = props;
  const colors = useColors();
  const textContent = (
    <>
      {icon && <Icon name={icon} size={18} color={colors.ink(color)} />}
      <View style={styles.text}>
        {!!title && (
          <Text variant="over" color={colors.ink(color)} numberOfLines={1}>
            {title}
          </Text>
        )}
        <Text
          variant="small"
          color="text"
          numberOfLines={title || caption ? 1 : 2}
          maxFontSizeMultiplier={MAX_LIST_FONT_SCALE}
        >
          {text}
        </Text>
        {!!caption && (
          <Text variant="small" numberOfLines={1} maxFontSizeMultiplier={MAX_LIST_FONT_SCALE}>
            {caption}
          </Text>
        )}
      </View>
      {press?.isOpen !== undefined && (
        <Icon name={press.isOpen ? 'chevron-up' : 'chevron-down'} size={18} color="muted" />
      )}
    </>
  );
  const backgroundColor = blendOver(alpha(color, 0.1), colors.background);
  return (
    <View style={[styles.row, { backgroundColor, borderColor: alpha(color, 0.38) }]}>
      {press ? (
        <PressableScale
          accessibilityLabel={press.label}
          accessibilityState={{ expanded: press.isOpen }}
          scaleTo={1}
          haptic="select"
          onPress={press.onPress}
          style={styles.words}
        >
          {textContent}
        </PressableScale>
      ) : (
        <View style={styles.words}>{textContent}</View>
      )}
      {action && <Button {...action} kind="small" haptic="select" style={styles.action} />}
      {close && (
        <IconButton
          icon="x"
          label={close.label}
          kind="plain"
          size={36}
          iconSize={16}
          onPress={close.onPress}
        />
      )}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    height: 44,
    flexDirection: 'row',
    alignItems: 'center',
    borderWidth: 1,
    borderRadius: RADIUS.input,
    paddingLeft: SPACING.md,
    paddingRight: SPACING.xs,
  },
  words: {
    flex: 1,
    minWidth: 0,
    height: 42,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    borderRadius: RADIUS.input,
  },
  text: { flex: 1, minWidth: 0 },
  action: { marginLeft: SPACING.sm, paddingHorizontal: 12 },
});
