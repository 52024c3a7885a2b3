import type { ReportTarget } from '../data/people/reportManager';
import { openReport, openSignIn } from '../shell/doors';
import { useAuth } from '../shell/session/useAuth';
import { useRoles } from '../theme';
import { IconButton } from '../ui/IconButton';

interface Props {
  kind: ReportTarget;
  id: string;
  /** What it is about, as one hears it. */
  what: string;
}

/** Where nothing else can be done about what others wrote. */
export function ReportButton({ kind, id, what }: Props) {
  const roles = useRoles();
  const { user } = useAuth();
  return (
    <IconButton
      kind="plain"
      icon="flag"
      iconSize={16}
      size={28}
      label={`Report ${what}`}
      color={roles.muted}
      onPress={() => void (user ? openReport(kind, id) : openSignIn())}
    />
  );
}
