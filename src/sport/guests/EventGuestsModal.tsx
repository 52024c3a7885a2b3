import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useDebouncedValue } from '../../core/hooks/useDebouncedValue';
import { useRead } from '../../data/kit/useRead';
import { capitalize, talentConfig } from '../../data/sport/talentConfig';
import { TalentEngine } from '../../data/sport/talentEngine';
import type { ScreenProps } from '../../shell/screens';
import { GUTTER, PAGE_BOTTOM_SPACE, ROW_GAP, SPACING } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { Icon } from '../../ui/Icon';
import { InlineError } from '../../ui/InlineError';
import { ListStates } from '../../ui/ListStates';
import { Sheet } from '../../ui/overlay/Sheet';
import { SearchField } from '../../ui/SearchField';
import { SegmentedControl } from '../../ui/SegmentedControl';
import { SheetTitleBar } from '../../ui/SheetTitleBar';
import { Text } from '../../ui/Text';
import { EventGuestRow } from './EventGuestRow';
import { GuestSuggestions } from './GuestSuggestions';
import { type GuestCandidate, type TeamSide, usePerformerEditor } from './usePerformerEditor';

const TEAM_SIDE_OPTIONS = [
  { key: 'none', label: 'No side' },
  { key: 'home', label: 'Home' },
  { key: 'away', label: 'Away' },
] as const;
const HELP_TEXTS = [
  '1. Pick a role above (who they ARE at this Yolv — e.g. a DJ is a Performer, the MC is a Host).',
  '2. Search their name and tap to tag them — they appear on the event’s lineup and on their own profile.',
  '3. After the Yolv, tap ✎ on a guest to score their appearance (rating, placement, award).',
];
/**
 * Asks organizers to add the birth date of minors. New players have none, and without it their full names are
 * public.
 */
const MINORS_HELP_TEXT =
  '4. Under 18? Tap them on the event’s page and add their date of birth under “Edit”: then your team alone sees that they play here. On their card and beside goals, others read only the first word of their name.';

/** Organizers tag performers, players and judges here, and rate them after the event. */
export default function EventGuestsModal({ onClose, ...of }: ScreenProps<'eventGuests'>) {
  const { state, guests = [], reload, kind, adding, add, remove, mark } = usePerformerEditor(of);
  const config = talentConfig(kind);
  const [role, setRole] = useState(config.roles[0]);
  const [side, setSide] = useState<'none' | 'home' | 'away'>('none');
  const [text, setText] = useState('');
  const [openId, setOpenId] = useState<string | null>(null);
  const name = text.trim();
  const query = useDebouncedValue(name);
  const search = useRead('players', () => TalentEngine.searchPlayers(query), query);
  const isSearched = !!name && query === name && search.state === 'ready';
  const results = (name && search.value) || [];
  const isExisting = results.some(({ full_name }) => full_name.toLowerCase() === name.toLowerCase());
  const newName = isSearched && name.length >= 2 && !isExisting ? name : null;

  const choose = async (candidate: GuestCandidate) => {
    // Only players belong to a team's side.
    const of: TeamSide = role === 'player' && side !== 'none' ? side : null;
    if (await add(candidate, role, of)) setText('');
  };

  return (
    <Sheet
      kind="full"
      label="Guests & Lineup"
      onClose={onClose}
      header={<SheetTitleBar title="Guests & Lineup" onClose={onClose} />}
    >
      <View style={styles.page}>
        <ChipRow
          label="Role"
          options={config.roles.map((key) => ({ key, label: capitalize(key) }))}
          value={role}
          onChange={setRole}
          bleed={GUTTER}
        />
        {role === 'player' && (
          <SegmentedControl label="Side" items={TEAM_SIDE_OPTIONS} value={side} onChange={setSide} />
        )}
        <SearchField
          placeholder="Search a player, or type a new name…"
          autoCapitalize="words"
          value={text}
          onChangeText={setText}
        />
        {!!name && search.state === 'error' && (
          <InlineError title="Players could not be searched" onRetry={search.reload} />
        )}
        {(results.length > 0 || newName) && (
          <GuestSuggestions
            results={results}
            newName={newName}
            adding={adding}
            onAdd={(candidate) => void choose(candidate)}
          />
        )}
        <View>
          <Text variant="over" role="heading">{`On the guest list (${guests.length})`}</Text>
          <ListStates
            state={state}
            label="Guests"
            onRetry={reload}
            empty="No guests yet. Search above to tag the players, performers, or judges who’ll be there."
          >
            {guests.length > 0 && (
              <View role="list" aria-label="Guests">
                {guests.map((guest) => (
                  <EventGuestRow
                    key={guest.id}
                    guest={guest}
                    isOpen={openId === guest.id}
                    onToggle={() => setOpenId(openId === guest.id ? null : guest.id)}
                    onRemove={() => void remove(guest)}
                    onSave={async (marks) => {
                      if (await mark(guest, marks)) setOpenId(null);
                    }}
                  />
                ))}
              </View>
            )}
          </ListStates>
        </View>
        <View style={styles.help}>
          <Icon name="info" size={16} color="muted" />
          <View style={styles.lines}>
            {[...HELP_TEXTS, ...(config.roles.includes('player') ? [MINORS_HELP_TEXT] : [])].map(
              (helpText) => (
                <Text key={helpText} variant="caption">
                  {helpText}
                </Text>
              ),
            )}
          </View>
        </View>
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  page: { gap: ROW_GAP, paddingTop: SPACING.xs, paddingBottom: PAGE_BOTTOM_SPACE },
  help: { flexDirection: 'row', gap: SPACING.sm, paddingTop: SPACING.sm },
  lines: { flex: 1, gap: SPACING.sm },
});
