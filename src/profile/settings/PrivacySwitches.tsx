/*
 * Turns a fixed table of profile columns into switches, with the state and the saving left to one
 * hook. Age changes only what is shown: a minor gets other captions and a closed "Discoverable"
 * switch, and a user without a known age is sent to add a birthday first.
 */
import { NO_BIRTHDAY_EFFECT, UNDER_18_EFFECT } from '../../data/people/age';
import { openScreen } from '../../shell/screens';
import { useColors } from '../../theme';
import { ToggleRow } from '../../ui/ToggleRow';
import type { SwitchColumn } from './privacySwitchOutbox';
import { usePrivacySwitches } from './usePrivacySwitches';

/**
 * The order here is the order on screen. `until18` replaces the caption for minors; a row without
 * it, such as the online status, reads the same for everyone.
 */
const SWITCHES: { column: SwitchColumn; title: string; caption: string; until18?: string }[] = [
  {
    column: 'is_discoverable',
    title: 'Discoverable',
    caption: 'Let others find you nearby, and see roughly how far away you are',
    until18: UNDER_18_EFFECT,
  },
  { column: 'show_online', title: 'Show online status', caption: "Let others see when you're active" },
  {
    column: 'share_events',
    title: 'Share events',
    caption: "Members see which events you're going to; friends and people there see when you arrive.",
    // Names both conditions: following each other is required, because minors may follow strangers.
    until18: 'Let people you follow who follow you back see where you go, and when you are there',
  },
];

const ADD_BIRTHDAY_HINT = `${UNDER_18_EFFECT} Already 18? Add your full birthday under Find Me.`;

/** Privacy switches; `hasSeparators` adds lines if the surrounding card has none. */
export function PrivacySwitches({ hasSeparators }: { hasSeparators?: boolean }) {
  const { line } = useColors();
  const switches = usePrivacySwitches();
  return SWITCHES.map(({ column, title, caption, until18 }, index) => {
    // Being discoverable is closed to minors. The switch then shows off whatever is stored, and
    // cannot be moved.
    const isClosed = switches.isMinor && column === 'is_discoverable';
    // Stays tappable although it shows off: the tap opens the birthday screen and stores nothing.
    if (switches.isAgeMissing && column === 'is_discoverable')
      return (
        <ToggleRow
          key={column}
          title={title}
          caption={`Add your birthday first: without it, ${NO_BIRTHDAY_EFFECT}`}
          value={false}
          disabled={switches.disabled}
          onChange={() => openScreen('birthday', { isForDiscovery: true })}
        />
      );
    // The caption is picked in order: a closed switch without a birthday gets the hint to add one,
    // a minor gets `until18` where there is one, and the rest get the normal caption. Separators
    // start at the second row, so no line sits above the first.
    return (
      <ToggleRow
        key={column}
        title={title}
        caption={
          isClosed && !switches.hasBirthday ? ADD_BIRTHDAY_HINT : (switches.isMinor && until18) || caption
        }
        value={!isClosed && switches.isOn(column)}
        disabled={isClosed || switches.disabled}
        onChange={(on) => switches.set(column, on)}
        style={hasSeparators && index > 0 && { borderTopWidth: 1, borderTopColor: line, borderRadius: 0 }}
      />
    );
  });
}
