/*
 * Manages the vendors of an event, whose menus are edited as plain text. Each read adds a menu
 * text to every stall, and the editor works on that text. On saving, parseMenu or mergeMenu turns
 * it back into dishes. A successful read also raises refreshKey, which is handed to the preview
 * rows above the list.
 */
import { useState } from 'react';
import { type EventVendor, type MenuItem, VendorManager } from '../../data/events/programme';
import { useRead } from '../../data/kit/useRead';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import { SlotRows } from '../../shell/SlotRows';
import { SIGNAL_COLORS } from '../../theme';
import { Badge } from '../../ui/Badge';
import { EditableList } from '../../ui/form/EditableList';
import type { RowContent } from '../../ui/form/EditableRow';
import { optionsOf } from '../../ui/form/formFields';
import { useRowEditor } from '../../ui/form/useRowEditor';
import { menuText, mergeMenu, parseMenu } from './menuText';
import type { ProgrammeTabProps } from './programmeTabs';

/**
 * Used when the event type brings no categories of its own.
 */
const DEFAULT_CATEGORIES = ['Food', 'Drinks', 'Crafts', 'Fashion', 'Art', 'Services'];

/**
 * Missing category and stall number leave falsy entries in the line instead of texts such as
 * "Stall null".
 */
const vendorRowContent = ({
  name,
  category,
  stall_number,
  contact,
  is_confirmed,
}: EventVendor): RowContent => ({
  title: name,
  mark: is_confirmed ? (
    <Badge count="CONFIRMED" color={SIGNAL_COLORS.success} />
  ) : (
    <Badge count="PENDING" color={SIGNAL_COLORS.warning} />
  ),
  lines: [
    [
      category && { text: category, tone: 'accent' },
      stall_number && { text: `Stall ${stall_number}`, tone: 'strong' },
      contact,
    ],
  ],
});

/**
 * Changes only the type, for the column's declared type; the dishes themselves stay as they are.
 */
const toStoredMenu = (menu: MenuItem[]) => menu as unknown as EventVendor['menu_items'];

/** Market vendors, with a preview of the visitors' view. */
export function VendorsTab({ event, kind }: ProgrammeTabProps) {
  // Goes up by one with each successful read, so that the preview gets a new value whenever the
  // list may have changed.
  const [refreshKey, setRefreshKey] = useState(0);
  // The added menu key must match the key of the menu field below, as the editor takes its text
  // from the row. A dish named Kota at 45 reads "Kota R45".
  const stalls = useRead(event.id, async () => {
    const read = await VendorManager.list(event.id);
    // A read without a result leaves the key alone.
    if (read) setRefreshKey((now) => now + 1);
    return read?.map((stall) => ({ ...stall, menu: menuText(stall.menu_items) }));
  });
  useEventBroadcasts(event.id, 'stalls', stalls.reload);
  // Only null or undefined brings in the defaults; an empty list would stay empty.
  const categories = kind.vendor_categories ?? DEFAULT_CATEGORIES;
  const editor = useRowEditor({
    eventId: event.id,
    store: {
      // No stored menu is passed here, so every typed dish gets a new id.
      create: (eventId, { menu, ...stall }) =>
        VendorManager.create(eventId, { ...stall, menu_items: toStoredMenu(parseMenu(menu)) }),
      // Without a menu edit, the plain update leaves menu_items alone. Otherwise the typed text is
      // merged into the menu that changeMenu passes in, with the row as it was opened for
      // comparison. If Kota R45 was opened and changed to R50 while somebody else marked it as
      // sold out, the result is R50 and sold out.
      update: (id, { menu, ...stall }, originalRow) =>
        menu === undefined
          ? VendorManager.update(id, stall)
          : VendorManager.changeMenu(
              id,
              (now) => mergeMenu(menu, (originalRow as EventVendor).menu_items, now),
              stall,
            ),
      delete: VendorManager.delete,
    },
    reload: stalls.reload,
    messages: {
      added: 'Vendor added',
      removal: { title: 'Remove Vendor', message: 'Remove this vendor from the event?', action: 'Remove' },
    },
    fields: [
      { key: 'name', label: 'Vendor Name *', placeholder: 'Business name', required: 'Enter a vendor name' },
      {
        kind: 'choice',
        key: 'category',
        label: 'CATEGORY',
        options: optionsOf(categories),
        start: categories[0],
      },
      { key: 'stall_number', label: 'Stall Number', placeholder: 'A12' },
      { key: 'contact', label: 'Contact', placeholder: 'Phone / email', hint: 'Visitors see this.' },
      { key: 'description', label: 'Description', placeholder: "What they're selling…", multiline: true },
      {
        key: 'menu',
        label: 'Menu',
        placeholder: 'Kota R45\nChips R25, sold out',
        hint: 'One dish per line, with its price.',
        multiline: true,
      },
      { kind: 'tick', key: 'is_confirmed', label: 'Confirmed', start: true },
    ],
  });
  // The preview needs at least one vendor. The !! turns a length of 0 into false, since React
  // would render a bare 0.
  return (
    <EditableList
      title="Vendors"
      list={stalls}
      editor={editor}
      contentOf={vendorRowContent}
      add="Add Vendor"
      sheet={{ title: editor.isNew ? 'Add Vendor' : 'Edit Vendor' }}
      empty={['🛒', 'No vendors yet — build your market map']}
      top={
        !!stalls.value?.length && (
          <SlotRows host="eventVendors" sectionProps={{ eventId: event.id, refreshKey }} />
        )
      }
    />
  );
}
