/*
 * Shows one vendor in a sheet, with the logo, name and tags in the header and the description,
 * contact and menu below. The stored menu is parsed on render, with prices formatted in the
 * device's currency, and then split into dishes still on sale and dishes sold out. Both groups go
 * through the same list component, so a dish looks alike in either apart from its muted colour and
 * label. The open state belongs to the parent, which is told through `onClose`.
 */
import { StyleSheet, View } from 'react-native';
import type { Vendor } from '../../data/events/vendors';
import { useCurrency } from '../../device/useCurrency';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { VendorLogo } from './VendorLogo';
import { parseVendorMenu, type VendorMenuEntry } from './vendorMenu';

/** Details of a vendor: location and menu. */
export function VendorDetail({ vendor, onClose }: { vendor: Vendor; onClose: () => void }) {
  const { name, category, stall_number, description, contact } = vendor;
  // Parsing drops entries without a usable name and turns anything that isn't an array into an
  // empty list, so the length check below covers a missing menu as well as a malformed one.
  const menu = parseVendorMenu(vendor.menu_items, useCurrency().format);
  // Of three dishes with one marked unavailable, two appear under MENU and one here. A dish that
  // doesn't state its availability counts as available.
  const soldOut = menu.filter(({ available }) => !available);
  return (
    <Sheet
      label={name}
      onClose={onClose}
      header={
        <View style={styles.head}>
          <VendorLogo vendor={vendor} size={56} />
          <View style={styles.title}>
            <Text variant="sheetTitle">{name}</Text>
            <View style={styles.tags}>
              {!!stall_number && <VendorTag isPrimary text={`Stall ${stall_number}`} />}
              {!!category && <VendorTag text={category} />}
            </View>
          </View>
          <IconButton kind="plain" icon="x" label="Close" onPress={onClose} />
        </View>
      }
    >
      <View style={styles.page}>
        {!!description && (
          <Text variant="cardBody" color="muted">
            {description}
          </Text>
        )}
        {!!contact && (
          <View style={styles.contact}>
            <Icon name="phone" size={16} color="muted" />
            <Text variant="row" selectable style={styles.number}>
              {contact}
            </Text>
          </View>
        )}
        {menu.length === 0 ? (
          <Text variant="cardBody" color="muted">
            No menu added yet.
          </Text>
        ) : (
          <MenuEntries title="MENU" entries={menu.filter(({ available }) => available)} />
        )}
        {soldOut.length > 0 && <MenuEntries title="SOLD OUT" entries={soldOut} />}
      </View>
    </Sheet>
  );
}

/**
 * Draws a small pill. `isPrimary` switches the fill and the text colour together, because the
 * light or dark text has to suit the fill behind it.
 */
function VendorTag({ text, isPrimary = false }: { text: string; isPrimary?: boolean }) {
  const colors = useColors();
  return (
    <View style={[styles.tag, { backgroundColor: isPrimary ? colors.tint : colors.fillStrong }]}>
      <Text variant="label" color={isPrimary ? 'primaryInk' : 'text'}>
        {text}
      </Text>
    </View>
  );
}

/**
 * Renders one titled group as an accessible list. The divider belongs to the top of a row and is
 * skipped for index 0, so lines appear between dishes and not under the title.
 */
function MenuEntries({ title, entries }: { title: string; entries: VendorMenuEntry[] }) {
  return (
    <View role="list" aria-label={title}>
      <Text variant="over">{title}</Text>
      {entries.map((entry, index) => (
        // Dishes have no id, and their names aren't unique.
        <MenuItem key={`${index} ${entry.name}`} item={entry} hasDivider={index > 0} />
      ))}
    </View>
  );
}

/**
 * Lays out one dish with its words on the left and its price on the right. Description and price
 * may be empty strings, which are turned into booleans with `!!`, since React Native fails on bare
 * text outside a Text element.
 */
function MenuItem({ item, hasDivider }: { item: VendorMenuEntry; hasDivider: boolean }) {
  const colors = useColors();
  const { name, description, price, available } = item;
  // Name and price share this colour, so a sold-out dish fades as a whole while its label stays in
  // the danger colour.
  const color = available ? 'text' : 'muted';
  return (
    <View
      role="listitem"
      style={[styles.item, hasDivider && { borderTopWidth: 1, borderTopColor: colors.line }]}
    >
      <View style={styles.words}>
        <Text variant="row" color={color}>
          {name}
        </Text>
        {!!description && (
          <Text variant="caption" numberOfLines={2}>
            {description}
          </Text>
        )}
      </View>
      <View style={styles.end}>
        {!!price && (
          <Text variant="row" color={color} style={styles.price}>
            {price}
          </Text>
        )}
        {!available && (
          <Text variant="label" color={colors.ink(colors.danger)}>
            Sold out
          </Text>
        )}
      </View>
    </View>
  );
}

/**
 * `flex: 1` with `minWidth: 0` lets long names wrap instead of pushing their neighbours out, and
 * `end` is capped at 45% so that a price in the stall's own words leaves room for the dish. A
 * tag's radius of 14 is half its minimum height of 28, which rounds the ends fully.
 */
const styles = StyleSheet.create({
  head: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: ROW_GAP,
    paddingHorizontal: SPACING.lg,
    paddingTop: SPACING.lg,
    paddingBottom: ROW_GAP,
  },
  title: { flex: 1, minWidth: 0, gap: 6 },
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  tag: { minHeight: 28, borderRadius: 14, paddingHorizontal: 11, justifyContent: 'center' },
  page: { gap: SPACING.md, paddingBottom: SPACING.lg },
  contact: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  number: { flexShrink: 1, fontWeight: '600' },
  item: { flexDirection: 'row', gap: ROW_GAP, paddingVertical: ROW_GAP },
  words: { flex: 1, minWidth: 0, gap: 2 },
  end: { alignItems: 'flex-end', gap: 2, maxWidth: '45%' },
  price: { fontWeight: '900' },
});
