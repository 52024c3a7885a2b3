/*
 * Draws a translucent panel as layers in one clipped box: the style computed from the current
 * theme, an optional gradient over the top 42 percent and a one-pixel bright line, with the
 * children last so that they paint above both. The caller's style follows the computed one and can
 * override it.
 */
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { GLASS, useTheme } from '../../theme';
import { gradient } from '../gradient';
import { type GlassOptions, glassStyle } from './glassStyle';

export type GlassViewProps = GlassOptions & {
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
  /** The highlight at the top of the panel. */
  sheen?: boolean;
};

/**
 * Built once when the module loads, since it depends on constants and not on the theme.
 */
const SHEEN = gradient(`linear-gradient(180deg, ${GLASS.sheenNative}, rgba(255,255,255,0))`);

/** A frosted glass panel with a highlight at the top. */
export function GlassView({ children, style, sheen = true, ...glassOptions }: GlassViewProps) {
  const { currentTheme } = useTheme();
  const glass = glassStyle(currentTheme, glassOptions);
  // Reused for the sheen, so that its top corners follow the radius the theme gave the panel.
  const { borderRadius } = glass;
  return (
    <View style={[glass, style]}>
      {sheen && (
        <View
          style={[
            styles.sheen,
            SHEEN,
            { borderTopLeftRadius: borderRadius, borderTopRightRadius: borderRadius },
          ]}
        />
      )}
      <View style={styles.edge} />
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  sheen: { position: 'absolute', top: 0, left: 0, right: 0, height: '42%', pointerEvents: 'none' },
  edge: {
    position: 'absolute',
    top: 0,
    left: '8%',
    right: '8%',
    height: 1,
    backgroundColor: GLASS.borderBright,
    opacity: 0.5,
    pointerEvents: 'none',
  },
});
