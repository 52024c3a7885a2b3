import { Text } from '../../ui/Text';
import { openLegalPage } from '../legal';

/** Shown above "Create account": creating the account accepts both pages. */
export const TermsNote = () => (
  <Text variant="caption" center>
    By creating an account you accept the {link('Terms', 'terms')} and the {link('Privacy Policy', 'privacy')}
    .
  </Text>
);

const link = (label: string, page: 'terms' | 'privacy') => (
  <Text variant="caption" color="primaryInk" role="link" onPress={() => void openLegalPage(page)}>
    {label}
  </Text>
);
