/*
 * Lists an event's vendors in a searchable section and opens the details of the one that is
 * tapped. Two reads run side by side: the cached list fills the screen until the fetched one is
 * there. A stall broadcast or a changed `refreshKey` brings in new data. The list is then filtered
 * by the query and cut into columns, which scroll sideways as soon as there is more than one.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { type Vendor, Vendors } from '../../data/events/vendors';
import { useRead } from '../../data/kit/useRead';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import type { SlotHosts } from '../../shell/slots';
import { GUTTER, ROW_GAP, useColors } from '../../theme';
import { PressableScale } from '../../ui/PressableScale';
import { Rail } from '../../ui/Rail';
import { SearchField } from '../../ui/SearchField';
import { Section } from '../../ui/section/Section';
import { Text } from '../../ui/Text';
import { VendorDetail } from './VendorDetail';
import { VendorLogo } from './VendorLogo';
import { filterVendors, splitIntoColumns } from './vendorMenu';

/** A market can have forty vendors, so the rows scroll horizontally in columns. */
const ROWS_PER_COLUMN = 5;

/** Vendors of an event and their menus. */
export default function VendorMenuSheet({ eventId, refreshKey = 0 }: SlotHosts['eventVendors']) {
  const { value: cachedVendors } = useRead(eventId, () => Vendors.readCached(eventId));
  // The default applies while the fetched value is undefined, so cached vendors stay visible
  // during loading. Once a list arrives it wins, even if it is empty.
  const {
    state,
    value: vendors = cachedVendors,
    reload,
  } = useRead(eventId, () => Vendors.fetch(eventId), String(refreshKey));
  // Refresh: dishes sell out while people are queuing.
  useEventBroadcasts(eventId, 'stalls', reload);
  const [query, setQuery] = useState('');
  const [chosenId, setChosenId] = useState('');
  // Keeps the id instead of the vendor, so an open sheet shows reloaded menu data and closes if
  // the vendor disappears. It searches the unfiltered list, so the query doesn't affect it.
  const selectedVendor = vendors?.find(({ id }) => id === chosenId);
  // Without vendors the section stays hidden, except after an error, where it is needed to offer a
  // retry. Hooks have to stay above this return, or their order would change between renders.
  if (!vendors?.length && state !== 'error') return null;

  // Twelve matches give columns of 5, 5 and 2. Up to five give a single column without a rail, and
  // no match gives none.
  const columns = splitIntoColumns(filterVendors(vendors ?? [], query), ROWS_PER_COLUMN);
  // The index restarts in each column, so the top row of every column goes without a divider.
  const column = (stalls: Vendor[]) =>
    stalls.map((vendor, index) => (
      <VendorRow
        key={vendor.id}
        vendor={vendor}
        hasDivider={index > 0}
        onPress={() => setChosenId(vendor.id)}
      />
    ));
  return (
    <Section
      title="Vendors & Stalls"
      icon="shopping-bag"
      invitation=""
      isUsed={!!vendors?.length}
      state={state}
      onRetry={reload}
    >
      <View style={styles.stalls}>
        <SearchField label="Search stalls" placeholder="Search..." value={query} onChangeText={setQuery} />
        {columns.length > 1 ? (
          <Rail label="Stalls" bleed={GUTTER}>
            {columns.map((stalls) => (
              <View key={stalls[0].id} style={styles.column}>
                {column(stalls)}
              </View>
            ))}
          </Rail>
        ) : (
          columns.map((stalls) => <View key="all">{column(stalls)}</View>)
        )}
      </View>
      {selectedVendor && <VendorDetail vendor={selectedVendor} onClose={() => setChosenId('')} />}
    </Section>
  );
}

interface VendorRowProps {
  vendor: Vendor;
  hasDivider: boolean;
  onPress: () => void;
}

/**
 * Reads the row out as one label, such as "Mama Joy, Food, Stall 4", leaving out the parts that
 * are missing.
 */
function VendorRow({ vendor, hasDivider, onPress }: VendorRowProps) {
  const colors = useColors();
  const { name, category, stall_number } = vendor;
  // Stays falsy without a stall number, so neither the label nor the caption shows a bare "Stall".
  const stall = stall_number && `Stall ${stall_number}`;
  return (
    <PressableScale
      accessibilityLabel={[name, category, stall].filter(Boolean).join(', ')}
      scaleTo={0.98}
      onPress={onPress}
      style={styles.row}
    >
      <VendorLogo vendor={vendor} size={48} />
      <View style={[styles.words, hasDivider && { borderTopWidth: 1, borderTopColor: colors.line }]}>
        <Text variant="row" numberOfLines={1}>
          {name}
        </Text>
        <Text variant="caption" numberOfLines={1}>
          {category}
          {!!category && !!stall && ' · '}
          {!!stall && (
            <Text variant="caption" color="text" style={styles.number}>
              {stall}
            </Text>
          )}
        </Text>
      </View>
    </PressableScale>
  );
}

/**
 * `words` stretches to the full row height although the row centres its children; otherwise the
 * divider, which is its top border, would sit next to the text instead of at the row's edge.
 */
const styles = StyleSheet.create({
  stalls: { gap: ROW_GAP },
  // Adds up to 16 px with the strip's own gap.
  column: { width: 272, marginRight: 4 },
  row: { height: 66, flexDirection: 'row', alignItems: 'center', gap: ROW_GAP, borderRadius: 14 },
  words: { flex: 1, minWidth: 0, alignSelf: 'stretch', justifyContent: 'center', gap: 2 },
  number: { fontWeight: '700' },
});
