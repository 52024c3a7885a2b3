import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { View } from 'react-native';
import { Turn } from '../ui/InTurn';
import { NearView } from '../ui/NearView';
import { joins, PlaceContext, type SectionLook } from '../ui/section/neighbours';
import { SlotSection } from './SlotSection';
import { roomOf, type SlotHost, type SlotHosts } from './slots';
import { useSlots } from './useSlots';

/** Draws the sections that other features bring to a screen; each mounts when it comes near the view, and in `InTurn` shows after those above it. */
export function SlotRows<H extends SlotHost>({
  host,
  given,
  ahead,
  gap = 0,
  within,
  own = {},
  gathersUnused = false,
}: {
  host: H;
  given: SlotHosts[H];
  /** How far below the view they mount already. */
  ahead?: number;
  /** The distance between the rows of the page: a section with nothing to show takes none. */
  gap?: number;
  /** What the sections are about, in a row of a list: drawn anew, each stands there at once. */
  within?: string;
  /** The host's own sections, by the key of their `ownSlot`. */
  own?: Record<string, ReactNode>;
  /** Sections that nobody has used yet share one panel below the others. */
  gathersUnused?: boolean;
}) {
  const slots = useSlots(host, given);
  const [known, setKnown] = useState<Record<string, SectionLook>>({});
  // Decided when a section has read its content: opened or used later, it stays where it is.
  const [unused, setUnused] = useState<Record<string, boolean>>({});
  const rows = gathersUnused
    ? [...slots.filter(({ key }) => !unused[key]), ...slots.filter(({ key }) => unused[key])]
    : slots;
  const looks = rows.map(({ key }) => known[key] ?? 'none');
  return rows.map((row, at) => (
    <Row
      key={row.key}
      gap={gap}
      {...joins(looks, at)}
      hasHeight={!!row.isOwn || !!row.room}
      onReady={
        gathersUnused
          ? (isUnused) => setUnused((now) => (row.key in now ? now : { ...now, [row.key]: isUnused }))
          : undefined
      }
      onLook={(look) => {
        if (look !== looks[at]) setKnown((now) => ({ ...now, [row.key]: look }));
      }}
    >
      {row.isOwn ? (
        own[row.key]
      ) : (
        <NearView height={roomOf(row, given)} ahead={ahead} name={within && `${within} ${row.key}`}>
          {/* The panel of unused sections shows last: a section above it would push it away from under a finger. */}
          <Turn at={slots.indexOf(row) + (gathersUnused && unused[row.key] ? slots.length : 0)}>
            <SlotSection row={row} given={given} />
          </Turn>
        </NearView>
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
  onLook: (look: SectionLook) => void;
  onReady?: (isUnused: boolean) => void;
  children: ReactNode;
}

function Row({ gap, joinsAbove, joinsBelow, hasHeight, onLook, onReady, children }: RowProps) {
  const [isEmpty, setEmpty] = useState(!hasHeight);
  const [isQuiet, setQuiet] = useState(false);
  const look = isEmpty ? 'none' : isQuiet ? 'quiet' : 'full';
  const tell = useEffectEvent(onLook);
  useEffect(() => tell(look), [look]);
  if (!gap) return children;
  return (
    <PlaceContext value={{ joinsAbove, joinsBelow, setQuiet, onReady }}>
      <View
        collapsable={false}
        // What waits to come near the view is one point high.
        onLayout={({ nativeEvent: { layout } }) => setEmpty(layout.height <= 1)}
        style={(isEmpty || joinsAbove) && { marginTop: -gap }}
      >
        {children}
      </View>
    </PlaceContext>
  );
}
