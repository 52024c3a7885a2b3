import type { ReportTarget } from '../data/people/reportManager';
import { openReport, openSignIn } from '../shell/screens';
import { useAuth } from '../shell/session/useAuth';
import { useColors } from '../theme';
import { IconButton } from '../ui/IconButton';

interface ReportButtonProps {
  kind: ReportTarget;
  id: string;
  /** Description of the reported content for screen readers. */
  subject: string;
}

/** Shows a report button for content that has no menu. */
export function ReportButton({ kind, id, subject }: ReportButtonProps) {
  const colors = useColors();
  const { user } = useAuth();
  return (
    <IconButton
      kind="plain"
      icon="flag"
      iconSize={16}
      size={28}
      label={`Report ${subject}`}
      color={colors.muted}
      onPress={() => void (user ? openReport(kind, id) : openSignIn())}
    />
  );
}
