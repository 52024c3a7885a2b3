import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { MIN_AGE, parseMinAge } from '../src/core/settings/minAge';

/**
 * Inserts the contact address and the minimum age into the legal pages, in place of "{contact}" and
 * "{minAge}".
 */
export function insertContactDetails(folder: string, settings: Record<string, string | undefined>) {
  const contact = settings.CONTACT_EMAIL || 'help@example.com';
  const minAge = String(parseMinAge(settings.EXPO_PUBLIC_MIN_AGE) ?? MIN_AGE);
  for (const name of readdirSync(folder).filter((file) => file.endsWith('.html') && file !== 'index.html')) {
    const file = join(folder, name);
    const page = readFileSync(file, 'utf8');
    writeFileSync(file, page.replaceAll('{contact}', contact).replaceAll('{minAge}', minAge));
  }
}
