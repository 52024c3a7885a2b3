// Node 20 has no global `WebSocket`, which the backend client needs.
globalThis.WebSocket ??= require('ws');
globalThis.__DEV__ ??= true;
