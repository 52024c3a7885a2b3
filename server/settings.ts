import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Everything the local backend can be told; each has an environment variable (see .env.example). */
export interface Settings {
  port: number;
  /** Where clients reach this server. */
  publicUrl: string;
  databaseUrl: string;
  /** Signs and checks session tokens and the two client keys. */
  jwtSecret: string;
  /** What the scheduler shows to the functions that it alone may call. */
  jobsSecret: string;
  /** Web origins that mails may link to; the first is the app's own. */
  webOrigins: string[];
  confirmEmail: boolean;
  /** Answers exchange rates, geocoding and weather from small built-in tables. */
  offline: boolean;
  /** Holds stored files and resized pictures. */
  filesFolder: string;
  /** The exported browser form, served from the same address when set. */
  appFolder: string | null;
  /** "everything" lets that form show what waits for its launch. */
  launch: '' | 'everything';
  /** Sends code and answers as small as a hosted address does. */
  compresses: boolean;
}

/** Secrets made once for a data folder, so that sessions survive a restart and nothing is built in. */
export function localSecrets(folder: string): { jwtSecret: string; databasePassword: string } {
  const file = join(folder, 'secrets.json');
  if (existsSync(file)) return JSON.parse(readFileSync(file, 'utf8'));
  mkdirSync(folder, { recursive: true });
  const secrets = {
    jwtSecret: randomBytes(32).toString('hex'),
    databasePassword: randomBytes(16).toString('hex'),
  };
  writeFileSync(file, JSON.stringify(secrets), { mode: 0o600 });
  return secrets;
}

export function readSettings(env: NodeJS.ProcessEnv): Settings {
  const need = (name: string) => {
    const value = env[name];
    if (!value) throw new Error(`${name} is not set`);
    return value;
  };
  const port = Number(env.PORT ?? 54321);
  return {
    port,
    publicUrl: env.PUBLIC_URL ?? `http://localhost:${port}`,
    databaseUrl: need('DATABASE_URL'),
    jwtSecret: need('JWT_SECRET'),
    jobsSecret: env.JOBS_SECRET || randomBytes(32).toString('hex'),
    webOrigins: (env.WEB_ORIGINS ?? 'http://localhost:8081')
      .split(',')
      .map((origin: string) => origin.trim()),
    confirmEmail: env.CONFIRM_EMAIL === 'true',
    offline: env.OFFLINE !== 'false',
    filesFolder: need('FILES_FOLDER'),
    appFolder: env.APP_FOLDER || null,
    launch: env.LAUNCH === 'everything' ? 'everything' : '',
    compresses: env.COMPRESS === 'true',
  };
}
