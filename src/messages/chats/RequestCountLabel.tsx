import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';

/** Number of pending message requests, shown in the header's caption. */
export function RequestCountLabel({ count }: { count: number }) {
  const text = `${count} request${count > 1 ? 's' : ''}`;
  return (
    <>
      <Text variant="caption">{' · '}</Text>
      <Icon name="bell" size={13} color="muted" />
      <Text variant="caption">{`\u00a0${text}`}</Text>
    </>
  );
}
