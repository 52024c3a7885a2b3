import { View } from 'react-native';
import { useDebouncedValue } from '../../core/hooks/useDebouncedValue';
import { useRead } from '../../data/kit/useRead';
import { DiscoveryManager } from '../../data/ranking/discoveryManager';
import type { Person } from '../../shell/screens';
import { InlineError } from '../../ui/InlineError';
import { PersonRow } from '../../ui/PersonRow';

const MAX_SUGGESTIONS = 8;

interface RecipientSuggestionsProps {
  /** Text typed in the name field. */
  name: string;
  onChoose: (person: Person) => void;
}

/** Suggests members by name. An award appears on a profile only if a member is selected. */
export function RecipientSuggestions({ name, onChoose }: RecipientSuggestionsProps) {
  const searchText = useDebouncedValue(name.trim().replace(/^@/, ''));
  const {
    state,
    value: people,
    reload,
  } = useRead(searchText, async () =>
    searchText ? DiscoveryManager.findRavazu('all', searchText, MAX_SUGGESTIONS) : [],
  );
  if (state === 'error') return <InlineError title="Members could not be searched" onRetry={reload} />;
  return (
    <View>
      {people?.map((person) => (
        <PersonRow
          key={person.id}
          avatar={{ name: person.username, url: person.avatar_url }}
          title={person.display_name || person.username}
          caption={`@${person.username}`}
          accessibilityLabel={`Give it to @${person.username}`}
          onPress={() => onChoose(person)}
        />
      ))}
    </View>
  );
}
