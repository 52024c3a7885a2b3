import { act, render } from '@testing-library/react-native';
import { InlinePlayer } from './InlinePlayer';
import { createPlayer, type Player } from './player';

/** The phone's own player: a film is here when `arrive` says so. */
class mockFilm {
  static all: mockFilm[] = [];
  source = '';
  playing = false;
  at = 0;
  duration = 30;
  status = 'readyToPlay';
  isReleased = false;
  arrive = () => {};
  constructor() {
    mockFilm.all.push(this);
  }
  addListener = () => ({ remove() {} });
  replaceAsync = ({ uri }: { uri: string }) =>
    new Promise<void>((resolve) => {
      this.arrive = () => {
        this.source = uri;
        resolve();
      };
    });
  /** A phone says so of whatever asks one that was given back. */
  private check() {
    if (this.isReleased) throw new Error('Cannot use shared object that was already released');
  }
  get currentTime() {
    this.check();
    return this.at;
  }
  set currentTime(at: number) {
    this.check();
    this.at = at;
  }
  play() {
    this.check();
    this.playing = true;
  }
  pause() {
    this.check();
    this.playing = false;
  }
  release() {
    this.isReleased = true;
  }
}
jest.mock('expo-video', () => ({ createVideoPlayer: () => new mockFilm(), VideoView: 'VideoView' }));

const Page = ({ films, player }: { films: string[]; player?: Player }) =>
  films.map((source) => (
    <InlinePlayer key={source} {...{ source, player }} playing loop fit="cover" onLoading={() => {}} />
  ));
const playing = () => mockFilm.all.flatMap(({ playing, source }) => (playing ? [source] : []));

beforeEach(() => {
  mockFilm.all = [];
});

test('a phone plays one at a time, and gives back each player that is no longer seen', async () => {
  const arrive = () =>
    act(async () => {
      for (const film of mockFilm.all) film.arrive();
    });
  const view = render(<Page films={['feed']} />);
  await arrive();
  view.rerender(<Page films={['feed', 'story']} />);
  await arrive();
  expect(playing()).toEqual(['story']);
  view.rerender(<Page films={['feed']} />);
  expect(playing()).toEqual(['feed']);
  expect(mockFilm.all.map(({ isReleased }) => isReleased)).toEqual([false, true]);
});

test('one that is handed on plays what is asked of it last, and is nobody’s to give back', async () => {
  const player = createPlayer();
  const [film] = mockFilm.all;
  const view = render(<Page films={['first']} player={player} />);
  const late = film.arrive;
  film.currentTime = 12;
  view.rerender(<Page films={['second']} player={player} />);
  const next = film.arrive;
  await act(async () => late());
  // The first one came too late: nothing of it is heard, nor counted.
  expect([playing(), player.position]).toEqual([[], 0]);
  await act(async () => next());
  expect([playing(), player.position]).toEqual([['second'], 12]);
  view.unmount();
  expect([playing(), film.isReleased, mockFilm.all.length]).toEqual([[], false, 1]);
});
