process.env.EXPO_PUBLIC_APP_WEB_URL = 'https://zuzez.example';
process.env.EXPO_PUBLIC_CONTACT_EMAIL = 'help@zuzez.example';

import { fireEvent, screen } from '@testing-library/react-native';
import { Linking } from 'react-native';
import { renderInApp } from '../ui/testing';
import { LegalRows } from './LegalRows';
import { TermsNote } from './session/TermsNote';

test('terms, privacy policy and an address for complaints can be opened without an account', async () => {
  const opened = jest.spyOn(Linking, 'openURL').mockResolvedValue();
  await renderInApp(
    <>
      <LegalRows />
      <TermsNote />
    </>,
  );
  for (const name of ['Privacy policy', 'Terms of service', /^Report content/, 'Terms', 'Privacy Policy'])
    fireEvent.press(screen.getByRole('link', { name }));
  expect(opened.mock.calls.flat()).toEqual([
    'https://zuzez.example/privacy.html',
    'https://zuzez.example/terms.html',
    'mailto:help@zuzez.example',
    'https://zuzez.example/terms.html',
    'https://zuzez.example/privacy.html',
  ]);
});
