import { use } from 'react';
import { StyleSheet, View, type ViewStyle } from 'react-native';
import { GUTTER, useRoles } from '../theme';
import { PinnedPageContext } from './pinnedPage';
import type { StickyHeadProps } from './StickyHead';

/** A part of a page whose tabs stay in reach, however long it is. The browser itself keeps them there. */
export function StickyHead({ head, children, style }: StickyHeadProps) {
  const { background } = useRoles();
  const top = use(PinnedPageContext)?.foot ?? 0;
  return (
    <View style={style}>
      {head && <View style={[styles.head, { top, backgroundColor: background }]}>{head}</View>}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  // Rows below it may reach the edges.
  head: {
    position: 'sticky',
    zIndex: 1,
    marginHorizontal: -GUTTER,
    paddingHorizontal: GUTTER,
  } as unknown as ViewStyle,
});
