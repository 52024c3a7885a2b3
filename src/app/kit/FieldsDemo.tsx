/*
 * Shows the form controls side by side, each wired to state in one component. Some controls share
 * a value on purpose, so a change in one can be seen in another. Others have a fixed value and no
 * change handler, to hold a look such as valid, failed or locked. Nothing is saved, and leaving
 * the demo resets it all.
 */
import { useState } from 'react';
import { ChipRow } from '../../ui/ChipRow';
import { IconButton } from '../../ui/IconButton';
import { SearchField } from '../../ui/SearchField';
import { SegmentedControl } from '../../ui/SegmentedControl';
import { Tabs } from '../../ui/Tabs';
import { TextField } from '../../ui/TextField';
import { ToggleRow } from '../../ui/ToggleRow';

/**
 * Feeds both the single-choice row and the many-choice row, which keep their selections in
 * separate state. The keys here are what that state holds, so the starting values 'all', 'music'
 * and 'food' must stay in step with them.
 */
const CATEGORIES = [
  { key: 'all', label: 'All', icon: 'globe' },
  { key: 'music', label: 'Music', icon: 'music', color: '#8b5cf6' },
  { key: 'party', label: 'Party', icon: 'activity', color: '#ec4899' },
  { key: 'food', label: 'Food & Markets', icon: 'coffee', color: '#f97316' },
  { key: 'sport', label: 'Sport', icon: 'award', color: '#10b981' },
];
/**
 * The label doubles as the key, so the chosen day is stored as its visible text, such as
 * 'Weekend'. Renaming that label means changing the starting value of day too.
 */
const DAYS = ['Today', 'Tomorrow', 'Weekend', 'This week', 'Next week'].map((label) => ({
  key: label,
  label,
}));

export function FieldsDemo() {
  // Email counts as valid once the text contains '@', so it starts out not valid with 'lebo' and
  // turns valid at 'lebo@'.
  const [text, setText] = useState('lebo');
  const [about, setAbout] = useState('Here for the second set.');
  // Drives both search fields, so typing in the plain one also fills the pill one.
  const [search, setSearch] = useState('');
  const [view, setView] = useState('in');
  const [tab, setTab] = useState('chats');
  const [category, setCategory] = useState('all');
  // Allows null, unlike category, because a toggle row can end up with no chip chosen.
  const [day, setDay] = useState<string | null>('Weekend');
  // An array, since the 'many' row holds several keys at once.
  const [categories, setCategories] = useState<string[]>(['music', 'food']);
  // Feeds two switches in opposite senses: while it is true, Discoverable is on and Share events
  // is off. Turning Share events on passes true, which is stored as false and so switches
  // Discoverable off.
  const [on, setOn] = useState(true);
  return (
    <>
      <Tabs
        items={[
          { key: 'chats', label: 'Chats', icon: 'message-circle', badge: 2 },
          { key: 'crew', label: 'Crew', icon: 'users' },
        ]}
        value={tab}
        onChange={setTab}
      />
      <SearchField value={search} onChangeText={setSearch} placeholder="Search conversations…" />
      <SearchField pill value={search} onChangeText={setSearch} />
      <SegmentedControl
        items={[
          { key: 'in', label: 'Sign In' },
          { key: 'up', label: 'Sign Up' },
        ]}
        value={view}
        onChange={setView}
      />
      <TextField label="Email" valid={text.includes('@')} value={text} onChangeText={setText} />
      <TextField label="Password" secureTextEntry valid value="correct horse" />
      <TextField label="Username" hasError value="naledi" hint="Others find you by it." />
      <TextField
        label="About"
        multiline
        counter
        characterLimit={200}
        value={about}
        onChangeText={setAbout}
        placeholder="What should people know?"
      />
      <TextField label="Locked" editable={false} value="Set by the organiser" icon="lock" />
      <ChipRow label="Category" options={CATEGORIES} value={category} onChange={setCategory} bleed={16} />
      <ChipRow
        label="Day"
        mode="toggle"
        options={DAYS}
        value={day}
        onChange={setDay}
        bleed={16}
        end={<IconButton icon="grid" label="Grid" size={36} iconSize={16} />}
      />
      <ChipRow
        label="Interests"
        mode="many"
        wrap
        small
        options={CATEGORIES}
        value={categories}
        onChange={setCategories}
      />
      <ToggleRow title="Discoverable" caption="Let others find you nearby" value={on} onChange={setOn} />
      <ToggleRow title="Share events" icon="calendar" value={!on} onChange={(next) => setOn(!next)} />
      <ToggleRow title="Not yours to change" value={false} disabled onChange={() => {}} />
    </>
  );
}
