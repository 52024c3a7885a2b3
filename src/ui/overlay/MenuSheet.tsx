import { View } from 'react-native';
import { useRoles } from '../../theme';
import { ListRow } from '../ListRow';
import type { MenuQuestion } from './ask';
import { Sheet } from './Sheet';

export function MenuSheet({
  title,
  caption,
  items,
  onAnswer,
}: MenuQuestion & { onAnswer: (key: string | null) => void }) {
  const roles = useRoles();
  return (
    <Sheet
      title={title}
      caption={caption}
      label={title ?? 'Menu'}
      maxHeight={0.7}
      onClose={() => onAnswer(null)}
    >
      <View accessibilityRole="menu">
        {items.map((item) => (
          <ListRow
            key={item.key}
            role="menuitem"
            title={item.label}
            caption={item.caption}
            icon={item.icon}
            material={item.material}
            color={item.danger ? roles.ink(roles.danger) : undefined}
            disabled={item.disabled}
            selected={item.selected}
            chevron={false}
            onPress={() => onAnswer(item.key)}
          />
        ))}
      </View>
    </Sheet>
  );
}
