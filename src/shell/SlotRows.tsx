import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { View } from 'react-native';
import { MountNearViewport } from '../ui/MountNearViewport';
import { RevealItem } from '../ui/RevealInOrder';
import { joinedSidesOf, type SectionDisplay, SectionPositionContext } from '../ui/section/sectionNeighbors';
import { SlotSection } from './SlotSection';
import { reservedHeightOf, type SlotHost, type SlotHosts } from './slots';
import { useSlots } from './useSlots';

/**
 * Renders the sections that other features add to a screen. Each mounts near the viewport; in
 * `RevealInOrder`, they appear from top to bottom.
 */
export function SlotRows<H extends SlotHost>({
  host,
  sectionProps,
  mountDistance,
  gap = 0,
  within,
  ownSections = {},
  gathersUnused = false,
}: {
  host: H;
  sectionProps: SlotHosts[H];
  /** Distance below the viewport at which sections mount. */
  mountDistance?: number;
  /** Gap between the rows of the page. Empty sections take none. */
  gap?: number;
  /**
   * Identifies the list row that contains the sections, so that they show at once when the row mounts again.
   */
  within?: string;
  /** The host's own sections, by the key of their `ownSlot`. */
  ownSections?: Record<string, ReactNode>;
  /** Collects unused sections in one panel below the others. */
  gathersUnused?: boolean;
}) {
  const slots = useSlots(host, sectionProps);
  const [displays, setDisplays] = useState<Record<string, SectionDisplay>>({});
  // Whether a section is unused is decided once, when it has loaded. It keeps its position if the user opens
  // or uses it later.
  const [unused, setUnused] = useState<Record<string, boolean>>({});
  const rows = gathersUnused
    ? [...slots.filter(({ key }) => !unused[key]), ...slots.filter(({ key }) => unused[key])]
    : slots;
  const rowDisplays = rows.map(({ key }) => displays[key] ?? 'none');
  return rows.map((row, index) => (
    <Row
      key={row.key}
      gap={gap}
      {...joinedSidesOf(rowDisplays, index)}
      hasHeight={!!row.isOwn || !!row.reservedHeight}
      onReady={
        gathersUnused
          ? (isUnused) => setUnused((now) => (row.key in now ? now : { ...now, [row.key]: isUnused }))
          : undefined
      }
      onDisplayChange={(display) => {
        if (display !== rowDisplays[index]) setDisplays((now) => ({ ...now, [row.key]: display }));
      }}
    >
      {row.isOwn ? (
        ownSections[row.key]
      ) : (
        <MountNearViewport
          height={reservedHeightOf(row, sectionProps)}
          margin={mountDistance}
          name={within && `${within} ${row.key}`}
        >
          {/* The panel of unused sections appears last, because a section above it would shift it under the user's finger. */}
          <RevealItem at={slots.indexOf(row) + (gathersUnused && unused[row.key] ? slots.length : 0)}>
            <SlotSection row={row} hostProps={sectionProps} />
          </RevealItem>
        </MountNearViewport>
      )}
    </Row>
  ));
}

interface RowProps {
  gap: number;
  joinsAbove: boolean;
  joinsBelow: boolean;
  /** True if the section has a height from the start: its code is loaded, or its height is reserved. */
  hasHeight: boolean;
  onDisplayChange: (display: SectionDisplay) => void;
  onReady?: (isUnused: boolean) => void;
  children: ReactNode;
}

function Row({ gap, joinsAbove, joinsBelow, hasHeight, onDisplayChange, onReady, children }: RowProps) {
  const [isEmpty, setEmpty] = useState(!hasHeight);
  const [isQuiet, setQuiet] = useState(false);
  const display = isEmpty ? 'none' : isQuiet ? 'quiet' : 'full';
  const reportDisplay = useEffectEvent(onDisplayChange);
  useEffect(() => reportDisplay(display), [display]);
  if (!gap) return children;
  return (
    <SectionPositionContext value={{ joinsAbove, joinsBelow, setQuiet, onReady }}>
      <View
        collapsable={false}
        // A section that isn't mounted yet is 1 point high.
        onLayout={({ nativeEvent: { layout } }) => setEmpty(layout.height <= 1)}
        style={(isEmpty || joinsAbove) && { marginTop: -gap }}
      >
        {children}
      </View>
    </SectionPositionContext>
  );
}
