/*
 * Controls the backend from another process. `startServer` spawns it and watches its output for
 * the ready line; `restartBackend` then uses the message channel opened by that spawn to swap its
 * settings without a new process.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { ROOT } from './cluster';

/** Starts the backend in a separate process and waits until it responds. */
export async function startServer(env: Record<string, string>, onOutput: (text: string) => void = () => {}) {
  const server: ChildProcess = spawn(
    process.execPath,
    ['--import', createRequire(__filename).resolve('tsx'), join(ROOT, 'server/main.ts')],
    { stdio: ['ignore', 'pipe', 'inherit', 'ipc'], env: { ...process.env, ...env } },
  );
  await new Promise<void>((resolve, reject) => {
    // The listener stays after the start, so it goes on emptying the pipe and passing output on.
    server.stdout!.on('data', (text) => {
      onOutput(String(text));
      if (String(text).includes('backend ready')) resolve();
    });
    server.once('exit', (code) =>
      reject(new Error(`The local backend ended with ${code}; the lines above say why.`)),
    );
  });
  return server;
}

/** Stops the backend of a reused process and starts it again if new settings are given. */
export async function restartBackend(server: ChildProcess, env: Record<string, string> | null) {
  const abortController = new AbortController();
  // Both listeners are attached before the message is sent, so a quick reply can't be missed.
  const done = once(server, 'message', abortController);
  const exited = once(server, 'exit', abortController).then(() => {
    throw new Error('The local backend ended; the lines above say why.');
  });
  // With null the backend stops and none is started.
  server.send({ env: env && { ...process.env, ...env } });
  // The abort removes the losing listener, whose promise then rejects; `allSettled` handles that
  // rejection.
  await Promise.race([done, exited]).finally(() => {
    abortController.abort();
    Promise.allSettled([done, exited]);
  });
}
