/* Fails a test in which a component reads the clock during render: the React Compiler would cache the first result. Use `useNow`, `useMinute` or `useToday`. Tests with fake timers aren't checked, since these replace `Date`. */
const React = require('react');

const internals = React.__CLIENT_INTERNALS_DO_NOT_USE_OR_WARN_USERS_THEY_CANNOT_UPGRADE;
/** Outside of components React sets all hooks to the same function, which throws. */
const isRendering = () => !!internals.H && internals.H.useState !== internals.H.useReducer;
/** React runs these during render, but stores their result as state. */
const STATE = /mountState|mountReducer|updateReducer|basicStateReducer|dispatchSetState/;

const reads = new Set();

function check(what) {
  if (!isRendering()) return;
  // Ignore calls by the test itself, such as a mocked clock.
  const [reader = '', ...callers] = new Error().stack
    .split('\n')
    .slice(3)
    .filter((line) => !/\.test\.tsx?/.test(line));
  if (!/\/src\//.test(reader) || /node_modules|core\/hooks\/useMinute/.test(reader)) return;
  const stack = [reader, ...callers];
  const end = stack.findIndex((line) => /node_modules/.test(line));
  if (STATE.test(stack[end])) return;
  const path = stack.slice(0, end).map((line) => line.trim().replace(/^at |\(.*(?=src\/)|\)$/g, ''));
  reads.add(`${what} during render: ${path.join(' < ')}`);
}

const { now } = Date;
global.Date = new Proxy(Date, {
  construct(target, args, newTarget) {
    if (!args.length) check('new Date()');
    return Reflect.construct(target, args, newTarget);
  },
});
Date.now = () => {
  check('Date.now()');
  return now();
};

afterEach(() => {
  const found = [...reads];
  reads.clear();
  if (found.length) throw new Error(found.join('\n'));
});
