// Node 20 has no WebSocket of its own, and the app's backend client wants one.
globalThis.WebSocket ??= require('ws');
globalThis.__DEV__ ??= true;
