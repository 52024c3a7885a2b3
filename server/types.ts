import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';
import { dataFolder, prepareTemplate, query, ROOT, startCluster } from './cluster';
import { Database } from './database';
import { type CatalogueData, type Column, readCatalogue, type StoredFunction } from './rest/catalogue';
import { localSecrets } from './settings';

const SCHEMA_FILE = join(ROOT, 'src/core/backend/schema.ts');
const TERMS_FILE = join(ROOT, 'src/data/events/ratedTerms.ts');

const NUMBER_TYPES = ['smallint', 'integer', 'bigint', 'real', 'double precision', 'numeric'];
const OPAQUE_TYPES = ['tsvector', 'tsquery', 'record', 'void'];

const FILE_HEADER = `// Written by \`npm run db:types\` from supabase/schemas; changes made here are lost.

export type Json = string | number | boolean | null | { [key: string]: Json | undefined } | Json[];

`;

/** Generates the TypeScript types of the schema for the backend client. */
export function renderTypes(catalogue: CatalogueData): string {
  const enums = new Set(catalogue.enums.map(({ name }) => name));
  const tableNames = new Set(catalogue.tables.map(({ name }) => name));

  const typeOf = (sql: string): string => {
    if (sql.endsWith('[]')) {
      const item = typeOf(sql.slice(0, -2));
      return item.includes(' ') ? `(${item})[]` : `${item}[]`;
    }
    const plain = sql.replace(/\(.*\)/, '');
    const localName = plain.replace(/^public\./, '');
    if (plain === 'boolean') return 'boolean';
    if (plain === 'json' || plain === 'jsonb') return 'Json';
    if (plain === 'void') return 'undefined';
    if (NUMBER_TYPES.includes(plain)) return 'number';
    if (enums.has(localName)) return `Database['public']['Enums']['${localName}']`;
    return OPAQUE_TYPES.includes(plain) ? 'unknown' : 'string';
  };
  const orNull = (column: Column) => (column.required ? '' : ' | null');
  const row = (column: Column) => `${key(column.name)}: ${typeOf(column.type)}${orNull(column)}`;
  const insert = (column: Column) => {
    if (column.generated) return `${key(column.name)}?: never`;
    const optional = column.default !== null || !column.required;
    return `${key(column.name)}${optional ? '?' : ''}: ${typeOf(column.type)}${orNull(column)}`;
  };
  const update = (column: Column) =>
    column.generated ? insert(column) : `${key(column.name)}?: ${typeOf(column.type)}${orNull(column)}`;

  const relationships = (table: string) =>
    catalogue.keys
      .filter((link) => link.table === table)
      .map((link) => {
        const { uniqueKeys } = catalogue.tables.find(({ name }) => name === table)!;
        return block([
          `foreignKeyName: '${link.name}'`,
          `columns: ${tupleType(link.columns)}`,
          `isOneToOne: ${uniqueKeys.some((names) => names.every((name) => link.columns.includes(name)))}`,
          `referencedRelation: '${link.target}'`,
          `referencedColumns: ${tupleType(link.targetColumns)}`,
        ]);
      });
  const relation = (isView: boolean) =>
    members(
      catalogue.tables
        .filter((table) => table.isView === isView)
        .map(({ name, columns }) => {
          const parts = [`Row: ${block(columns.map(row))}`];
          if (!isView) {
            parts.push(`Insert: ${block(columns.map(insert))}`, `Update: ${block(columns.map(update))}`);
          }
          const links = relationships(name);
          parts.push(
            links.length ? `Relationships: [\n${indent(links.join(',\n'))},\n]` : 'Relationships: []',
          );
          return `${key(name)}: ${block(parts)}`;
        }),
    );

  const returnType = (storedFunction: StoredFunction): string[] => {
    const list = storedFunction.returnsSet ? '[]' : '';
    const table = storedFunction.returnTable;
    if (table && tableNames.has(table)) {
      const options = [
        `from: '*'`,
        `to: '${table}'`,
        `isOneToOne: ${!storedFunction.returnsSet}`,
        `isSetofReturn: ${storedFunction.returnsSet}`,
      ];
      return [
        `Returns: Database['public']['Tables']['${table}']['Row']${list}`,
        `SetofOptions: ${block(options)}`,
      ];
    }
    if (storedFunction.outputs.length === 0) return [`Returns: ${typeOf(storedFunction.returnType)}${list}`];
    const outputs = storedFunction.outputs.map(({ name, type }) => `${key(name)}: ${typeOf(type)}`);
    return [`Returns: ${block(outputs)}${list}`];
  };
  const callable = (storedFunction: StoredFunction) => {
    const parameters = storedFunction.arguments.map(
      ({ name, type, optional }) => `${key(name)}${optional ? '?' : ''}: ${typeOf(type)}`,
    );
    return block([`Args: ${parameters.length ? block(parameters) : 'never'}`, ...returnType(storedFunction)]);
  };
  const functions = [...new Set(catalogue.functions.map(({ name }) => name))].map((name) => {
    const forms = catalogue.functions.filter((storedFunction) => storedFunction.name === name).map(callable);
    return `${key(name)}: ${forms.join(' | ')}`;
  });
  const values = catalogue.enums.map(
    ({ name, values }) => `${key(name)}: ${values.map((value) => JSON.stringify(value)).join(' | ')}`,
  );

  const schema = [
    `Tables: ${relation(false)}`,
    `Views: ${relation(true)}`,
    `Functions: ${members(functions)}`,
    `Enums: ${members(values)}`,
    `CompositeTypes: ${members([])}`,
  ];
  return `${FILE_HEADER}export type Database = ${block([`public: ${block(schema)}`])};\n`;
}

const key = (name: string) => (/^[a-zA-Z_]\w*$/.test(name) ? name : JSON.stringify(name));
const tupleType = (names: string[]) => `[${names.map((name) => `'${name}'`).join(', ')}]`;
const indent = (text: string) => text.replace(/^(?=.)/gm, '  ');
const block = (parts: string[]) => `{\n${indent(parts.map((part) => `${part};`).join('\n'))}\n}`;
const members = (parts: string[]) => (parts.length ? block(parts) : '{ [none in never]: never }');

interface RatedTermsRow {
  min_age: number;
  category: string;
  terms: string[];
}

/** Generates the app's copy of `app.rated_terms`. */
function renderRatedTerms(rows: RatedTermsRow[]) {
  const termsOf = (minAge: number) =>
    Object.fromEntries(rows.filter((row) => row.min_age === minAge).map((row) => [row.category, row.terms]));
  const render = (name: string, value: unknown) =>
    `export const ${name} = ${JSON.stringify(value, null, 2)};\n`;
  return `// Written by \`npm run db:types\` from supabase/schemas/107_rated_terms.sql; changes made here are lost.

${render('ADULT_TERMS', termsOf(18))}
${render('TEEN_TERMS', termsOf(16))}
/** Phrases that contain a term, or form one with the next word: "Dress to kill. All ages welcome". */
${render('HARMLESS_PHRASES', termsOf(13).harmless)}`;
}

async function main() {
  const folder = dataFolder();
  mkdirSync(folder, { recursive: true });
  const cluster = await startCluster(join(folder, 'test'), localSecrets(folder).databasePassword);
  try {
    const url = cluster.url(await prepareTemplate(cluster, 'schema'));
    const database = new Database(url);
    const files = {
      [SCHEMA_FILE]: renderTypes(await readCatalogue(database).finally(database.close)),
      [TERMS_FILE]: renderRatedTerms((await query(url, 'select * from app.rated_terms order by id')).rows),
    };
    for (const [file, text] of Object.entries(files)) {
      if (!process.argv.includes('--check')) {
        mkdirSync(dirname(file), { recursive: true });
        writeFileSync(file, text);
      } else if (!existsSync(file) || readFileSync(file, 'utf8') !== text) {
        console.error(`${relative(ROOT, file)} does not fit supabase/schemas: run npm run db:types.`);
        process.exitCode = 1;
      }
    }
  } finally {
    await cluster.stop();
  }
}

main().catch((error: Error) => {
  console.error(error.message);
  process.exit(1);
});
