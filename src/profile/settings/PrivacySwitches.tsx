import { UNTIL_18 } from '../../data/people/age';
import { useRoles } from '../../theme';
import { ToggleRow } from '../../ui/ToggleRow';
import type { SwitchColumn } from './ownSwitches';
import { useSwitches } from './useSwitches';

const SWITCHES: { column: SwitchColumn; title: string; caption: string }[] = [
  { column: 'is_discoverable', title: 'Discoverable', caption: 'Let others find you nearby' },
  { column: 'show_online', title: 'Show online status', caption: "Let others see when you're active" },
  { column: 'share_events', title: 'Share events', caption: 'Show your event activity on your profile' },
];

/** `lines` parts them, where nothing else stands around them. */
export function PrivacySwitches({ lines }: { lines?: boolean }) {
  const { line } = useRoles();
  const switches = useSwitches();
  const untilWhen = switches.hasBirthday
    ? UNTIL_18
    : `${UNTIL_18} Already 18? Add your full birthday under Find Me.`;
  return SWITCHES.map(({ column, title, caption }, at) => {
    const isClosed = switches.isMinor && column === 'is_discoverable';
    return (
      <ToggleRow
        key={column}
        title={title}
        caption={isClosed ? untilWhen : caption}
        value={!isClosed && switches.isOn(column)}
        disabled={isClosed || switches.disabled}
        onChange={(on) => switches.set(column, on)}
        style={lines && at > 0 && { borderTopWidth: 1, borderTopColor: line, borderRadius: 0 }}
      />
    );
  });
}
