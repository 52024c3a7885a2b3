import { isolateWhite, ocrImageSize, stretchContrast } from './ocrImage';
import { confidentLines, joinNameLines, mergeRecognizedLines, type RecognizedLine } from './recognizedLines';

test.each([
  [800, 2000],
  [400, 1000],
  [1500, 1500],
  [4000, 2000],
])('resizes a %i px wide poster to %i px for OCR', (width, expectedWidth) =>
  expect(ocrImageSize(width, width)).toEqual({ width: expectedWidth, height: expectedWidth }),
);

test.each<[string, number[], number[]]>([
  ['fully for a wide range', [50, 125, 200], [0, 137, 255]],
  ['slightly for a nearly uniform image', [100, 103], [0, 105]],
])('stretches the contrast: %s', (_, greys, expectedWidth) => {
  const pixels = new Uint8ClampedArray(greys.flatMap((grey) => [grey, grey, grey, 255]));
  stretchContrast(pixels);
  // Gray levels are rounded down, so they may be slightly lower.
  for (const [at, level] of expectedWidth.entries()) expect(Math.abs(pixels[at * 4] - level)).toBeLessThan(3);
  expect(pixels[3]).toBe(255);
});

test('isolates white text on every background colour', () => {
  const pixels = new Uint8ClampedArray([255, 255, 255, 255, 255, 40, 180, 255]);
  isolateWhite(pixels);
  expect([...pixels]).toEqual([255, 255, 255, 255, 40, 40, 40, 255]);
});

const line = (text: string, confidence: number, top: number, bottom: number): RecognizedLine => ({
  text,
  confidence,
  left: 0.1,
  right: 0.9,
  top,
  bottom,
});

test('merges several scans and joins the lines of the title', () =>
  expect(
    mergeRecognizedLines([
      line('PIANG', 88, 0.1, 0.3),
      line('ON THE ROOF', 96, 0.31, 0.42),
      line('SESSIONS', 96, 0.9, 0.94),
      line('PIANO', 94, 0.11, 0.3),
      line('AMAPIANO SESSIONS', 90, 0.9, 0.94),
    ]),
  ).toBe('PIANO ON THE ROOF\nAMAPIANO SESSIONS'));

test('joins a title of three lines', () => {
  const day = 'Thursday 24 September\n\n12:00';
  const seen = [
    line('Heritage', 90, 0.1, 0.18),
    line('Day Braai', 90, 0.19, 0.27),
    line('Festival', 90, 0.28, 0.35),
    line('Thursday 24 September', 90, 0.4, 0.43),
    line('12:00', 90, 0.5, 0.53),
  ];
  expect(joinNameLines(`Heritage\nDay Braai\n\nFestival\n\n${day}\n`, seen)).toBe(
    `Heritage Day Braai Festival\n\n${day}`,
  );
  const long = 'Johannesburg\nInternational\nComedy Festival';
  const few = `${long}\nFriday 15 January 18:00\nJoburg Theatre`;
  const tall = few
    .split('\n')
    .map((text, index) => line(text, 90, index / 5, index / 5 + (index < 3 ? 0.1 : 0.05)));
  expect(joinNameLines(few, tall)).toBe(few.replace(long, long.replaceAll('\n', ' ')));
  // A typed notice has no larger letters, so its lines stay separate.
  const notice = ['Choir practice', 'Saturday 16 January', 'Grace Church'];
  const typed = notice.map((text, index) => line(text, 90, index / 10, index / 10 + 0.05));
  expect(joinNameLines(notice.join('\n'), typed)).toBe(notice.join('\n'));
});

test.each(['SATURDAY', 'SATURDAY 16', 'Free Entry', 'Every Saturday', 'Grace Church', 'R100'])(
  'keeps "%s" separate from a title of equal size',
  (below) => {
    const text = `Art Walk\n${below}\nWine, bread and music all the way down to the harbour`;
    const seen = text
      .split('\n')
      .map((each, index) => line(each, 90, index / 5, index / 5 + (index < 2 ? 0.1 : 0.03)));
    expect([joinNameLines(text, seen), mergeRecognizedLines(seen)]).toEqual([text, text]);
  },
);

test.each([
  'Amapiano\nSundays',
  'Back to\nSchool\nParty',
  'Black\nFriday\nMarket',
  'Taco\nTuesday',
  'Friday\nNight\nLive',
  'Saturday Night\nJazz',
])('includes a weekday or building in the title %j', (name) => {
  const text = `${name}\nWine, bread and music all the way down to the harbour`;
  const lines = text.split('\n');
  const seen = lines.map((each, index) =>
    line(each, 90, index / 5, index / 5 + (index < lines.length - 1 ? 0.1 : 0.03)),
  );
  const whole = text.replace(name, name.replaceAll('\n', ' '));
  expect([joinNameLines(text, seen), mergeRecognizedLines(seen)]).toEqual([whole, whole]);
});

test('drops uncertain words and returns relative coordinates', () => {
  const word = (text: string, confidence: number, x0: number) => ({
    text,
    confidence,
    bbox: { x0, x1: x0 + 100, y0: 50, y1: 100 },
  });
  const lines = [[word('NYAMA', 92, 100), word('iii', 27, 300)], [word('—', 90, 0)], [word('VNU', 7, 0)]];
  const blocks = [{ paragraphs: [{ lines: lines.map((words) => ({ words })) }] }];
  expect(confidentLines({ blocks } as never, 400, 200)).toEqual([
    { text: 'NYAMA', confidence: 92, left: 0.25, right: 0.5, top: 0.25, bottom: 0.5 },
  ]);
});
