/** What somebody says to an invitation, as every screen names and draws it. */
export const ANSWERS = [
  { status: 'going', label: 'Locked In', icon: 'check-circle' },
  { status: 'maybe', label: 'Maybe', icon: 'help-circle' },
  { status: 'not_going', label: 'Not Going', icon: 'x-circle' },
] as const;
