import { type ReactNode, useState } from 'react';
import { View } from 'react-native';
import { NearView } from '../ui/NearView';
import { SlotSection } from './SlotSection';
import { type SlotHost, type SlotHosts, slotsOf } from './slots';

/** Draws the sections that other features bring to a screen; each mounts when it comes near the view. */
export function SlotRows<H extends SlotHost>({
  host,
  given,
  ahead,
  gap = 0,
}: {
  host: H;
  given: SlotHosts[H];
  /** How far below the view they mount already. */
  ahead?: number;
  /** The distance between the rows of the page: a section with nothing to show takes none. */
  gap?: number;
}) {
  return slotsOf(host, given).map((row) => (
    <Row key={row.key} gap={gap}>
      <NearView ahead={ahead}>
        <SlotSection row={row} given={given} />
      </NearView>
    </Row>
  ));
}

function Row({ gap, children }: { gap: number; children: ReactNode }) {
  const [isEmpty, setEmpty] = useState(true);
  if (!gap) return children;
  return (
    <View
      collapsable={false}
      // What waits to come near the view is one point high.
      onLayout={({ nativeEvent: { layout } }) => setEmpty(layout.height <= 1)}
      style={isEmpty && { marginTop: -gap }}
    >
      {children}
    </View>
  );
}
