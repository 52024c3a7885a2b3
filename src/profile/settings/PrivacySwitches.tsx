import { UNTIL_18, WITHOUT_BIRTHDAY } from '../../data/people/age';
import { openBirthday } from '../../eventkit/answer/tellTooYoung';
import { useRoles } from '../../theme';
import { ToggleRow } from '../../ui/ToggleRow';
import type { SwitchColumn } from './ownSwitches';
import { useSwitches } from './useSwitches';

const SWITCHES: { column: SwitchColumn; title: string; caption: string; until18?: string }[] = [
  {
    column: 'is_discoverable',
    title: 'Discoverable',
    caption: 'Let others find you nearby, and see roughly how far away you are',
    until18: UNTIL_18,
  },
  { column: 'show_online', title: 'Show online status', caption: "Let others see when you're active" },
  {
    column: 'share_events',
    title: 'Share events',
    caption: 'Show your event activity on your profile',
    // They may follow a stranger, who needs no more than to follow them back.
    until18: 'Let people you follow who follow you back see where you go, and when you are there',
  },
];

const TELL_BIRTHDAY = `${UNTIL_18} Already 18? Add your full birthday under Find Me.`;

/** `lines` parts them, where nothing else stands around them. */
export function PrivacySwitches({ lines }: { lines?: boolean }) {
  const { line } = useRoles();
  const switches = useSwitches();
  return SWITCHES.map(({ column, title, caption, until18 }, at) => {
    const isClosed = switches.isMinor && column === 'is_discoverable';
    if (switches.isAgeMissing && column === 'is_discoverable')
      return (
        <ToggleRow
          key={column}
          title={title}
          caption={`Add your birthday first: without it, ${WITHOUT_BIRTHDAY}`}
          value={false}
          disabled={switches.disabled}
          onChange={openBirthday}
        />
      );
    return (
      <ToggleRow
        key={column}
        title={title}
        caption={isClosed && !switches.hasBirthday ? TELL_BIRTHDAY : (switches.isMinor && until18) || caption}
        value={!isClosed && switches.isOn(column)}
        disabled={isClosed || switches.disabled}
        onChange={(on) => switches.set(column, on)}
        style={lines && at > 0 && { borderTopWidth: 1, borderTopColor: line, borderRadius: 0 }}
      />
    );
  });
}
