import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Settings of the local backend, each with an environment variable (see .env.example). */
export interface Settings {
  port: number;
  /** URL of this server for its clients. */
  publicUrl: string;
  databaseUrl: string;
  /** Signs and verifies session tokens and the two client keys. */
  jwtSecret: string;
  /** The scheduler's secret for functions that only it may call. */
  jobsSecret: string;
  /** Web origins that emails may link to; the first is the app's own. */
  webOrigins: string[];
  confirmEmail: boolean;
  /** Don't send push notifications. */
  offline: boolean;
  /** Folder of stored files and resized pictures. */
  filesFolder: string;
  /** Folder of the built web app, if this server should serve it. */
  appFolder: string | null;
  /** "everything" enables features that wait for their launch. */
  launch: '' | 'everything';
  /** Compress responses, like a hosted server. */
  compresses: boolean;
}

/** Returns the secrets of a data folder, generated once, so that sessions survive a restart. */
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
  const requireSetting = (name: string) => {
    const value = env[name];
    if (!value) throw new Error(`${name} is not set`);
    return value;
  };
  const port = Number(env.PORT ?? 54321);
  return {
    port,
    publicUrl: env.PUBLIC_URL ?? `http://localhost:${port}`,
    databaseUrl: requireSetting('DATABASE_URL'),
    jwtSecret: requireSetting('JWT_SECRET'),
    jobsSecret: env.JOBS_SECRET || randomBytes(32).toString('hex'),
    webOrigins: (env.WEB_ORIGINS ?? 'http://localhost:8081')
      .split(',')
      .map((origin: string) => origin.trim()),
    confirmEmail: env.CONFIRM_EMAIL === 'true',
    offline: env.OFFLINE !== 'false',
    filesFolder: requireSetting('FILES_FOLDER'),
    appFolder: env.APP_FOLDER || null,
    launch: env.LAUNCH === 'everything' ? 'everything' : '',
    compresses: env.COMPRESS === 'true',
  };
}
