import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { GUTTER, ROW_GAP, useRoles } from '../theme';
import { IconButton } from './IconButton';
import { Text } from './Text';

export type ScreenHeaderProps = {
  title: string;
  caption?: string;
  /** Makes it the header of a sub-page: back at the left, title in the middle. */
  onBack?: () => void;
  /** The brand mark of a tab's header. */
  mark?: ReactNode;
  actions?: ReactNode;
  gutter?: number;
};

export function ScreenHeader({ title, caption, onBack, mark, actions, gutter = GUTTER }: ScreenHeaderProps) {
  const roles = useRoles();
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
      {mark}
      <View style={styles.text}>
        <Text variant="title" numberOfLines={2} color={roles.text}>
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
  side: { minWidth: 44, flexDirection: 'row', alignItems: 'center' },
  end: { justifyContent: 'flex-end' },
  middle: { flex: 1, minWidth: 0, alignItems: 'center' },
  subTitle: { fontWeight: '900', lineHeight: 24 },
});
