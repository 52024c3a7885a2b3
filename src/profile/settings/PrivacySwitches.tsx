import { ToggleRow } from '../../ui/ToggleRow';
import { type SwitchColumn, useSwitches } from './useSwitches';

const SWITCHES: { column: SwitchColumn; title: string; caption: string }[] = [
  { column: 'is_discoverable', title: 'Discoverable', caption: 'Let others find you nearby' },
  { column: 'show_online', title: 'Show online status', caption: "Let others see when you're active" },
  { column: 'share_events', title: 'Share events', caption: 'Show your event activity on your profile' },
];

export function PrivacySwitches() {
  const switches = useSwitches();
  return SWITCHES.map(({ column, title, caption }) => (
    <ToggleRow
      key={column}
      title={title}
      caption={caption}
      value={switches.isOn(column)}
      disabled={switches.disabled}
      onChange={(on) => void switches.set(column, on)}
    />
  ));
}
