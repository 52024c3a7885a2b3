import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { View } from 'react-native';
import { Turn } from '../ui/InTurn';
import { NearView } from '../ui/NearView';
import { joins, PlaceContext, type SectionLook } from '../ui/section/neighbours';
import { SlotSection } from './SlotSection';
import type { SlotHost, SlotHosts } from './slots';
import { useSlots } from './useSlots';

/** Draws the sections that other features bring to a screen; each mounts when it comes near the view, and in `InTurn` shows after those above it. */
export function SlotRows<H extends SlotHost>({
  host,
  given,
  ahead,
  gap = 0,
  within,
}: {
  host: H;
  given: SlotHosts[H];
  /** How far below the view they mount already. */
  ahead?: number;
  /** The distance between the rows of the page: a section with nothing to show takes none. */
  gap?: number;
  /** What the sections are about, in a row of a list: drawn anew, each stands there at once. */
  within?: string;
}) {
  const rows = useSlots(host, given);
  const [known, setKnown] = useState<Record<string, SectionLook>>({});
  const looks = rows.map(({ key }) => known[key] ?? 'none');
  return rows.map((row, at) => (
    <Row
      key={row.key}
      gap={gap}
      {...joins(looks, at)}
      onLook={(look) => {
        if (look !== looks[at]) setKnown((now) => ({ ...now, [row.key]: look }));
      }}
    >
      <NearView ahead={ahead} name={within && `${within} ${row.key}`}>
        <Turn at={at}>
          <SlotSection row={row} given={given} />
        </Turn>
      </NearView>
    </Row>
  ));
}

interface RowProps {
  gap: number;
  joinsAbove: boolean;
  joinsBelow: boolean;
  onLook: (look: SectionLook) => void;
  children: ReactNode;
}

function Row({ gap, joinsAbove, joinsBelow, onLook, children }: RowProps) {
  const [isEmpty, setEmpty] = useState(true);
  const [isQuiet, setQuiet] = useState(false);
  const look = isEmpty ? 'none' : isQuiet ? 'quiet' : 'full';
  const tell = useEffectEvent(onLook);
  useEffect(() => tell(look), [look]);
  if (!gap) return children;
  return (
    <PlaceContext value={{ joinsAbove, joinsBelow, setQuiet }}>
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
