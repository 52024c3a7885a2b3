/*
 * Draws a vendor's picture at the requested size, or a bag icon on a filled circle of the same
 * size, so that rows and headers keep their layout either way.
 */
import { StyleSheet, View } from 'react-native';
import type { Vendor } from '../../data/events/vendors';
import { useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Icon } from '../../ui/Icon';

/** Vendor logo, or a bag icon if the vendor has no logo. */
export function VendorLogo({ vendor, size }: { vendor: Vendor; size: number }) {
  const colors = useColors();
  if (vendor.logo_url) return <Avatar name={vendor.name} url={vendor.logo_url} size={size} />;
  // Half the side as radius makes a circle: size 56 gives radius 28.
  const circleStyle = { width: size, height: size, borderRadius: size / 2 };
  return (
    <View style={[styles.bag, circleStyle, { backgroundColor: colors.fillStrong }]}>
      <Icon name="shopping-bag" size={size * 0.42} color="muted" />
    </View>
  );
}

const styles = StyleSheet.create({ bag: { alignItems: 'center', justifyContent: 'center' } });
