import { useState } from 'react';
import { type MenuItem, type Stall, VendorManager } from '../../data/events/programme';
import { useRead } from '../../data/kit/useRead';
import { useEventNews } from '../../eventkit/useEventNews';
import { SlotRows } from '../../shell/SlotRows';
import { SIGNAL } from '../../theme';
import { Badge } from '../../ui/Badge';
import { EditableList } from '../../ui/form/EditableList';
import type { RowLook } from '../../ui/form/EditableRow';
import { optionsOf } from '../../ui/form/fields';
import { useRowEditor } from '../../ui/form/useRowEditor';
import { menuKeeping, menuLines, menuTyped } from './menuLines';
import type { ProgrammeTab } from './tabs';

const USUAL_CATEGORIES = ['Food', 'Drinks', 'Crafts', 'Fashion', 'Art', 'Services'];

const look = ({ name, category, stall_number, contact, is_confirmed }: Stall): RowLook => ({
  title: name,
  mark: is_confirmed ? (
    <Badge count="CONFIRMED" color={SIGNAL.success} />
  ) : (
    <Badge count="PENDING" color={SIGNAL.warning} />
  ),
  lines: [
    [
      category && { text: category, tone: 'accent' },
      stall_number && { text: `Stall ${stall_number}`, tone: 'strong' },
      contact,
    ],
  ],
});

const asStored = (menu: MenuItem[]) => menu as unknown as Stall['menu_items'];

/** The stalls of the market, above them how visitors see them. */
export function VendorsTab({ event, kind }: ProgrammeTab) {
  const [turn, setTurn] = useState(0);
  const stalls = useRead(event.id, async () => {
    const read = await VendorManager.list(event.id);
    if (read) setTurn((now) => now + 1);
    return read?.map((stall) => ({ ...stall, menu: menuLines(stall.menu_items) }));
  });
  useEventNews(event.id, 'stalls', stalls.reload);
  const categories = kind.vendor_categories ?? USUAL_CATEGORIES;
  const editor = useRowEditor({
    eventId: event.id,
    store: {
      create: (eventId, { menu, ...stall }) =>
        VendorManager.create(eventId, { ...stall, menu_items: asStored(menuTyped(menu)) }),
      update: (id, { menu, ...stall }, opened) =>
        menu === undefined
          ? VendorManager.update(id, stall)
          : VendorManager.changeMenu(
              id,
              (now) => menuKeeping(menu, (opened as Stall).menu_items, now),
              stall,
            ),
      delete: VendorManager.delete,
    },
    reload: stalls.reload,
    words: {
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
        hint: 'One dish a line, with its price.',
        multiline: true,
      },
      { kind: 'tick', key: 'is_confirmed', label: 'Confirmed', start: true },
    ],
  });
  return (
    <EditableList
      title="Vendors"
      list={stalls}
      editor={editor}
      look={look}
      add="Add Vendor"
      sheet={{ title: editor.isNew ? 'Add Vendor' : 'Edit Vendor' }}
      empty={['🛒', 'No vendors yet — build your market map']}
      top={!!stalls.value?.length && <SlotRows host="eventVendors" given={{ eventId: event.id, turn }} />}
    />
  );
}
