import { readdirSync, readFileSync } from 'node:fs';
import { extname, join } from 'node:path';

const FOLDERS = ['src', 'server', 'scripts', 'e2e', 'supabase', 'public'];
// Each pattern captures the text of a comment.
const CODE_COMMENT = /(?:^|\s)\/\/ (.*)|\/\*[\s*]*([\s\S]*?)\*\//gm;
const SQL_COMMENT = /(?:^|\s)-- (.*)/gm;
const RULES: [pattern: RegExp, advice: string][] = [
  [
    /^(Whoever|Nobody|What)\b/,
    'begin with a verb or the part of the system: "Returns …", "Users who …", "iOS: …"',
  ],
  [/\banew\b/, 'write "again", "re-render", "refetch" or "recreate"'],
  [/\ba dead line\b/, 'write "a lost connection"'],
];

test('comments use plain technical terms', () => {
  const problems = FOLDERS.flatMap((folder) =>
    (readdirSync(join(__dirname, '..', folder), { recursive: true }) as string[]).flatMap((path) => {
      if (!/\.(tsx?|m?js|sql)$/.test(path)) return [];
      const text = readFileSync(join(__dirname, '..', folder, path), 'utf8');
      const comments = text.matchAll(extname(path) === '.sql' ? SQL_COMMENT : CODE_COMMENT);
      return [...comments].flatMap(([, line, block = line]) =>
        RULES.filter(([pattern]) => pattern.test(block)).map(
          ([, advice]) => `${folder}/${path}: "${block.slice(0, 60)}" → ${advice}`,
        ),
      );
    }),
  );
  expect(problems).toEqual([]);
});
