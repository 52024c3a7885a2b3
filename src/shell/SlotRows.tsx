import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { View } from 'react-native';
import { MountNearViewport } from '../ui/MountNearViewport';
import { RevealItem } from '../ui/RevealInOrder';
import { joinedSidesOf, type SectionDisplay, SectionPositionContext } from '../ui/section/sectionNeighbors';
import { SlotSection } from './SlotSection';
import { reservedHeightOf, type SlotHost, type SlotHosts } from './slots';
import { useSlots } from './useSlots';

/** Draws the sections that other features bring to a screen; each mounts when it comes near the view, and in `InTurn` shows after those above it. */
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
  /** How far below the view they mount already. */
  mountDistance?: number;
  /** The distance between the rows of the page: a section with nothing to show takes none. */
  gap?: number;
  /** What the sections are about, in a row of a list: drawn anew, each stands there at once. */
  within?: string;
  /** The host's own sections, by the key of their `ownSlot`. */
  ownSections?: Record<string, ReactNode>;
  /** Sections that nobody has used yet share one panel below the others. */
  gathersUnused?: boolean;
}) {
  const slots = useSlots(host, sectionProps);
  const [displays, setDisplays] = useState<Record<string, SectionDisplay>>({});
  // Decided when a section has read its content: opened or used later, it stays where it is.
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
      onLook={(display) => {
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
          {/* The panel of unused sections shows last: a section above it would push it away from under a finger. */}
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
  /** It takes room from the start: its code is here, or its height is reserved. */
  hasHeight: boolean;
  onLook: (look: SectionDisplay) => void;
  onReady?: (isUnused: boolean) => void;
  children: ReactNode;
}

function Row({ gap, joinsAbove, joinsBelow, hasHeight, onLook, onReady, children }: RowProps) {
  const [isEmpty, setEmpty] = useState(!hasHeight);
  const [isQuiet, setQuiet] = useState(false);
  const display = isEmpty ? 'none' : isQuiet ? 'quiet' : 'full';
  const reportDisplay = useEffectEvent(onLook);
  useEffect(() => reportDisplay(display), [display]);
  if (!gap) return children;
  return (
    <SectionPositionContext value={{ joinsAbove, joinsBelow, setQuiet, onReady }}>
      <View
        collapsable={false}
        // What waits to come near the view is one point high.
        onLayout={({ nativeEvent: { layout } }) => setEmpty(layout.height <= 1)}
        style={(isEmpty || joinsAbove) && { marginTop: -gap }}
      >
        {children}
      </View>
    </SectionPositionContext>
  );
}
