import type { ReportTarget } from '../data/people/reportManager';
import { openReport, openSignIn } from '../shell/screens';
import { useAuth } from '../shell/session/useAuth';
import { useColors } from '../theme';
import { IconButton } from '../ui/IconButton';

interface ReportButtonProps {
  kind: ReportTarget;
  id: string;
  /** What it is about, as one hears it. */
  what: string;
}

/** Where nothing else can be done about what others wrote. */
export function ReportButton({ kind, id, what }: ReportButtonProps) {
  const colors = useColors();
  const { user } = useAuth();
  return (
    <IconButton
      kind="plain"
      icon="flag"
      iconSize={16}
      size={28}
      label={`Report ${what}`}
      color={colors.muted}
      onPress={() => void (user ? openReport(kind, id) : openSignIn())}
    />
  );
}
