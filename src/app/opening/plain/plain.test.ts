import { css } from './css';
import { createContext, jsx, renderToHtml, useContext } from './react';

test.each([
  [
    { paddingLeft: 1, padding: 4, paddingHorizontal: 2 },
    'padding-left:1px;padding-right:2px;padding-top:4px;padding-bottom:4px;',
  ],
  [
    [{ flex: 1, opacity: 0.5 }, null, [{ opacity: 1, lineHeight: 20 }]],
    'flex:1 1 0%;opacity:1;line-height:20px;',
  ],
  [{ transform: [{ translateX: 4 }, { scale: 2 }] }, 'transform:translateX(4px) scale(2);'],
  [{ color: 'red;position:fixed', backgroundColor: '#fff', width: '1px}*{' }, 'background-color:#fff;'],
])('converts the style %j to CSS', (style, text) => {
  expect(css(style)).toBe(text);
});

test('escapes user text in HTML', () => {
  const text = '"><img src=x onerror="alert(1)">';
  expect(renderToHtml(jsx('p', { title: text, children: text }))).toBe(
    '<p title="&quot;&gt;&lt;img src=x onerror=&quot;alert(1)&quot;&gt;">&quot;&gt;&lt;img src=x onerror=&quot;alert(1)&quot;&gt;</p>',
  );
});

const Size = createContext('m');
const Shown = () => useContext(Size);

test('limits a context value to its provider', () => {
  const inner = jsx(Size, { value: 'l', children: jsx(Shown, {}) });
  expect(renderToHtml([jsx(Shown, {}), inner, jsx(Shown, {})])).toBe('mlm');
});
