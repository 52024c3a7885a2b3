import { type ChildProcess, spawn } from 'node:child_process';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { ROOT } from './cluster';

/** Starts the backend as a process of its own and waits until it answers; what it says goes to `onSaid`. */
export async function startServer(env: Record<string, string>, onSaid: (text: string) => void = () => {}) {
  const server = spawn(
    process.execPath,
    ['--import', createRequire(__filename).resolve('tsx'), join(ROOT, 'server/main.ts')],
    { stdio: ['ignore', 'pipe', 'inherit'], env: { ...process.env, ...env } },
  );
  await new Promise<void>((resolve, reject) => {
    server.stdout.on('data', (text) => {
      onSaid(String(text));
      if (String(text).includes('backend ready')) resolve();
    });
    server.once('exit', (code) =>
      reject(new Error(`The local backend ended with ${code}; the lines above say why.`)),
    );
  });
  return server as ChildProcess;
}
