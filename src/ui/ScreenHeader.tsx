import { type ReactNode, use } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { GUTTER, ROW_GAP, useColors } from '../theme';
import { BrandLogo } from './BrandLogo';
import { IconButton } from './IconButton';
import { LogoActionContext } from './LogoActionContext';
import { Text } from './Text';
import { useWindow } from './useWindow';

export type ScreenHeaderProps = {
  title: string;
  caption?: ReactNode;
  /** Shows a back button at the left and centres the title, for sub-pages. */
  onBack?: () => void;
  /** A single action at the right. */
  actions?: ReactNode;
  gutter?: number;
};

/** The header of a tab, or of a sub-page if `onBack` is given. Sheets have their own header. */
export function ScreenHeader({ title, caption, onBack, actions, gutter = GUTTER }: ScreenHeaderProps) {
  const colors = useColors();
  const onLogo = use(LogoActionContext);
  const { isWide } = useWindow();
  if (onBack) {
    return (
      <View style={[styles.bar, { paddingHorizontal: Math.max(0, gutter - 12) }]}>
        <View style={styles.side}>
          <IconButton icon="arrow-left" label="Back" kind="plain" onPress={onBack} iconSize={22} />
        </View>
        <View style={styles.middle}>
          <Text variant="heading" numberOfLines={2} center style={styles.subTitle}>
            {title}
          </Text>
          {!!caption && (
            <Text variant="small" color="muted" center numberOfLines={2}>
              {caption}
            </Text>
          )}
        </View>
        <View style={[styles.side, styles.end]}>{actions}</View>
      </View>
    );
  }
  return (
    <View style={[styles.bar, { paddingHorizontal: gutter, gap: ROW_GAP }]}>
      {/* Wide windows show the logo in the sidebar. */}
      {!isWide && (
        <Pressable accessible={false} tabIndex={-1} onLongPress={onLogo}>
          <BrandLogo size={34} />
        </Pressable>
      )}
      <View style={styles.text}>
        <Text variant="title" numberOfLines={2} color={colors.text}>
          {title}
        </Text>
        {!!caption && (
          <Text variant="caption" numberOfLines={2}>
            {caption}
          </Text>
        )}
      </View>
      {actions}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { minHeight: 52, flexDirection: 'row', alignItems: 'center' },
  text: { flex: 1, minWidth: 0 },
  // The left and right side have the same width, so that the title stays centred.
  side: { flexGrow: 1, flexBasis: 44, minWidth: 44, flexDirection: 'row', alignItems: 'center' },
  end: { justifyContent: 'flex-end' },
  middle: { flexShrink: 1, minWidth: 0, alignItems: 'center' },
  subTitle: { fontWeight: '900', lineHeight: 24 },
});
