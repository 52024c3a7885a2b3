import { act, render } from '@testing-library/react-native';
import { AppState, type AppStateStatus, DeviceEventEmitter } from 'react-native';
import { audibleVideos } from '../../device/playClip';
import { InlinePlayer } from './InlinePlayer';
import { createPlayer, type Player } from './player';

/** The phone's own player: a film is here when `arrive` says so. It raises when it is used after it was given back. */
class mockFilm {
  static all: mockFilm[] = [];
  source = '';
  playing = false;
  at = 0;
  duration = 30;
  status = 'readyToPlay';
  isReleased = false;
  keepScreenOnWhilePlaying = true;
  bufferOptions: { preferredForwardBufferDuration?: number } = {};
  muted = false;
  arrive = () => {};
  tell: Record<string, (about?: object) => void> = {};
  constructor() {
    mockFilm.all.push(this);
  }
  addListener(event: string, listener: () => void) {
    this.tell[event] = listener;
  }
  /** An iPhone's starts with it. */
  set playbackRate(_speed: number) {
    this.playing = true;
  }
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
    this.playing = false;
  }
}
jest.mock('expo-video', () => ({ createVideoPlayer: () => new mockFilm(), VideoView: 'VideoView' }));

const Page = ({ sources, player }: { sources: string[]; player?: Player }) =>
  sources.map((source) => (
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
  const view = render(<Page sources={['feed']} />);
  await arrive();
  view.rerender(<Page sources={['feed', 'story']} />);
  await arrive();
  expect(playing()).toEqual(['story']);
  view.rerender(<Page sources={['feed']} />);
  expect(playing()).toEqual(['feed']);
  expect(mockFilm.all.map(({ isReleased }) => isReleased)).toEqual([false, true]);
});

test('one that is handed on plays what is asked of it last, and is nobody’s to give back', async () => {
  const player = createPlayer();
  const [film] = mockFilm.all;
  const view = render(<Page sources={['first']} player={player} />);
  const finishFirst = film.arrive;
  film.currentTime = 12;
  view.rerender(<Page sources={['second']} player={player} />);
  const next = film.arrive;
  await act(async () => finishFirst());
  // The first one came too late: nothing of it is heard, nor counted.
  expect([playing(), player.position]).toEqual([[], 0]);
  await act(async () => next());
  expect([playing(), player.position]).toEqual([['second'], 12]);
  view.unmount();
  expect([playing(), film.isReleased, mockFilm.all.length]).toEqual([[], false, 1]);
});

test('a video goes on for whoever comes back from another app', async () => {
  const listening = jest.spyOn(AppState, 'addEventListener');
  render(<Page sources={['feed']} />);
  const [film] = mockFilm.all;
  await act(async () => film.arrive());
  const setAppState = (state: AppStateStatus) =>
    act(() => {
      for (const [, listener] of listening.mock.calls) listener(state);
    });
  setAppState('background');
  film.playing = false;
  setAppState('active');
  expect(playing()).toEqual(['feed']);
});

test('plays the chosen part from its first pass on', async () => {
  const part = { start: 10, end: 25 };
  render(<InlinePlayer source="reel" playing loop part={part} fit="cover" onLoading={() => {}} />);
  const [film] = mockFilm.all;
  await act(async () => film.arrive());
  expect(film.currentTime).toBe(10);
});

test('a page that waits for its turn stays still', async () => {
  render(<InlinePlayer source="next" playing={false} loop fit="cover" onLoading={() => {}} />);
  await act(async () => mockFilm.all[0].arrive());
  expect(playing()).toEqual([]);
});

test('the screen stays lit for what is watched, and not for what rests or repeats itself in silence', () => {
  const player = createPlayer();
  const [film] = mockFilm.all;
  const set = (muted: boolean) => player.set({ muted, speed: 1, loop: true });
  const isLit = [() => set(true), player.play, film.tell.playToEnd, () => set(false), player.pause].map(
    (act) => {
      act();
      return film.keepScreenOnWhilePlaying;
    },
  );
  expect(isLit).toEqual([false, true, false, true, false]);
});

test('a phone fetches little of what may be left early, and more only where it is told to', () => {
  const player = createPlayer();
  const [film] = mockFilm.all;
  const set = (ahead?: boolean) => player.set({ muted: true, speed: 1, loop: true, ahead });
  const seconds = [() => set(), player.play, () => set(true), () => set()].map((act) => {
    act();
    return film.bufferOptions.preferredForwardBufferDuration;
  });
  expect(seconds).toEqual([2, 15, undefined, 15]);
});

test('whoever closes a video with sound hears their own music as before', () => {
  const player = createPlayer();
  const [film] = mockFilm.all;
  player.set({ muted: false, speed: 1, loop: true });
  player.play();
  expect(audibleVideos.size).toBe(1);
  player.end();
  expect([film.isReleased, film.muted, audibleVideos.size]).toEqual([true, true, 0]);
});

test('earphones that come off end the sound on an Android phone, and no silent video', () => {
  for (const muted of [false, true]) {
    const player = createPlayer();
    player.set({ muted, speed: 1, loop: true });
    player.play();
  }
  for (const film of mockFilm.all) film.playing = true;
  DeviceEventEmitter.emit('earphonesOff');
  expect(mockFilm.all.map(({ playing }) => playing)).toEqual([false, true]);
});

test('a video on an iPhone in a crowd is asked for again, and not for ever', async () => {
  const player = createPlayer();
  const [film] = mockFilm.all;
  const events: string[] = [];
  player.listen((event) => events.push(event));
  player.show('https://storage.example/reel.mp4');
  player.play();
  await act(async () => film.arrive());
  for (let time = 0; time < 4; time++) {
    expect(events).not.toContain('failed');
    film.tell.statusChange({ status: 'error' });
    await act(async () => film.arrive());
  }
  expect(events.at(-1)).toBe('failed');
});

test('the end is told of a film alone, once, and it begins anew after it', async () => {
  const player = createPlayer();
  const [film] = mockFilm.all;
  let endCount = 0;
  player.listen((event) => {
    if (event === 'ended') endCount++;
  });
  player.show('story');
  // An Android phone's tells it before there is any, and both tell it of each round.
  film.tell.playToEnd();
  expect(endCount).toBe(0);
  await act(async () => film.arrive());
  film.currentTime = 30;
  film.tell.playToEnd();
  player.play();
  expect([endCount, film.currentTime]).toEqual([1, 0]);
  player.set({ muted: true, speed: 1, loop: true });
  film.tell.playToEnd();
  expect(endCount).toBe(1);
});

test('on a slow line an iPhone plays what is asked of it last, whatever it brings first and whatever comes late', async () => {
  const player = createPlayer();
  const [film] = mockFilm.all;
  const request = (source: string) => {
    player.show(source);
    return film.arrive;
  };
  const [first, finishFirst, newest] = [request('first'), request('second'), request('first')];
  player.play();
  // Given up meanwhile: told as if it were there.
  await act(async () => first());
  player.set({ muted: false, speed: 1, loop: true });
  expect(film.playing).toBe(false);
  await act(async () => newest());
  expect(playing()).toEqual(['first']);
  await act(async () => finishFirst());
  film.tell.sourceChange({ source: { uri: 'second' } });
  await act(async () => film.arrive());
  film.tell.sourceChange({ source: { uri: 'first' } });
  expect([playing(), player.isLoading]).toEqual([['first'], false]);
});
