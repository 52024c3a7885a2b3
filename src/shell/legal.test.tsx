/*
 * Checks the links of `LegalRows` and `TermsNote` together: each link is pressed, and the
 * addresses passed to a mocked `Linking.openURL` are compared in press order. The environment
 * variables must be set before the dynamic imports.
 */
import { fireEvent, screen } from '@testing-library/react-native';
import { Linking } from 'react-native';

test('opens legal pages and the contact address without an account', async () => {
  process.env.EXPO_PUBLIC_APP_WEB_URL = 'https://zuzez.example';
  process.env.EXPO_PUBLIC_CONTACT_EMAIL = 'help@zuzez.example';
  // Settings are read on import.
  const { renderInApp } = await import('../ui/testing');
  const { LegalRows } = await import('./LegalRows');
  const { TermsNote } = await import('./session/TermsNote');
  const openUrlSpy = jest.spyOn(Linking, 'openURL').mockResolvedValue();
  await renderInApp(
    <>
      <LegalRows />
      <TermsNote />
    </>,
  );
  // String names match exactly, including case, so "Terms" doesn't also find "Terms of service".
  for (const name of ['Privacy policy', 'Terms of service', /^Contact/, 'Terms', 'Privacy Policy'])
    fireEvent.press(screen.getByRole('link', { name }));
  // `flat()` joins the argument lists, so an extra argument would fail too.
  expect(openUrlSpy.mock.calls.flat()).toEqual([
    'https://zuzez.example/privacy.html',
    'https://zuzez.example/terms.html',
    'mailto:help@zuzez.example',
    'https://zuzez.example/terms.html',
    'https://zuzez.example/privacy.html',
  ]);
});
