import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Puts the contact address into the legal pages, which name it as "{contact}". */
export function addContact(folder: string, { CONTACT_EMAIL }: Record<string, string | undefined>) {
  for (const name of readdirSync(folder).filter((file) => file.endsWith('.html') && file !== 'index.html')) {
    const file = join(folder, name);
    const page = readFileSync(file, 'utf8');
    writeFileSync(file, page.replaceAll('{contact}', CONTACT_EMAIL || 'help@example.com'));
  }
}
