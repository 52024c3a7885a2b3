import { act, render } from '@testing-library/react-native';
import { AppState, type AppStateStatus, DeviceEventEmitter } from 'react-native';
import { audibleVideos } from '../../device/playClip';
import { InlinePlayer } from './InlinePlayer';
import { createPlayer, type MediaPlayer } from './player';

/** Simulates the native player. `arrive` completes loading; calls after `release` throw an error. */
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
  /** iOS starts playing when the rate is set. */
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
  /** Native players throw an error when used after their release. */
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

const Page = ({ sources, player }: { sources: string[]; player?: MediaPlayer }) =>
  sources.map((source) => (
    <InlinePlayer key={source} {...{ source, player }} playing loop fit="cover" onLoading={() => {}} />
  ));
const playing = () => mockFilm.all.flatMap(({ playing, source }) => (playing ? [source] : []));

beforeEach(() => {
  mockFilm.all = [];
});

test('plays one video at a time and releases players that are no longer visible', async () => {
  const arrive = () =>
    act(async () => {
      for (const video of mockFilm.all) video.arrive();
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

test('a shared player plays the latest source and isn’t released by its page', async () => {
  const player = createPlayer();
  const [video] = mockFilm.all;
  const view = render(<Page sources={['first']} player={player} />);
  const finishFirst = video.arrive;
  video.currentTime = 12;
  view.rerender(<Page sources={['second']} player={player} />);
  const next = video.arrive;
  await act(async () => finishFirst());
  // The first video loaded too late, so neither its sound nor its position may count.
  expect([playing(), player.position]).toEqual([[], 0]);
  await act(async () => next());
  expect([playing(), player.position]).toEqual([['second'], 12]);
  view.unmount();
  expect([playing(), video.isReleased, mockFilm.all.length]).toEqual([[], false, 1]);
});

test('resumes the video when the app returns to the foreground', async () => {
  const listening = jest.spyOn(AppState, 'addEventListener');
  render(<Page sources={['feed']} />);
  const [video] = mockFilm.all;
  await act(async () => video.arrive());
  const setAppState = (state: AppStateStatus) =>
    act(() => {
      for (const [, listener] of listening.mock.calls) listener(state);
    });
  setAppState('background');
  video.playing = false;
  setAppState('active');
  expect(playing()).toEqual(['feed']);
});

test('plays only the selected part, from the first pass on', async () => {
  const part = { start: 10, end: 25 };
  render(<InlinePlayer source="reel" playing loop clip={part} fit="cover" onLoading={() => {}} />);
  const [video] = mockFilm.all;
  await act(async () => video.arrive());
  expect(video.currentTime).toBe(10);
});

test('starts the selected part again after it has ended', async () => {
  const show = (isPlaying: boolean) => (
    <InlinePlayer
      source="reel"
      playing={isPlaying}
      loop={false}
      clip={{ start: 10, end: 25 }}
      fit="cover"
      onLoading={() => {}}
    />
  );
  const view = render(show(true));
  const [video] = mockFilm.all;
  await act(async () => video.arrive());
  video.currentTime = 25;
  view.rerender(show(false));
  view.rerender(show(true));
  expect(video.currentTime).toBe(10);
});

test('a page that isn’t active doesn’t play', async () => {
  render(<InlinePlayer source="next" playing={false} loop fit="cover" onLoading={() => {}} />);
  await act(async () => mockFilm.all[0].arrive());
  expect(playing()).toEqual([]);
});

test('keeps the screen on while playing, except for muted loops', () => {
  const player = createPlayer();
  const [video] = mockFilm.all;
  const set = (muted: boolean) => player.set({ muted, speed: 1, loop: true });
  const isLit = [() => set(true), player.play, video.tell.playToEnd, () => set(false), player.pause].map(
    (act) => {
      act();
      return video.keepScreenOnWhilePlaying;
    },
  );
  expect(isLit).toEqual([false, true, false, true, false]);
});

test('buffers little until the video plays, and everything only on request', () => {
  const player = createPlayer();
  const [video] = mockFilm.all;
  const set = (ahead?: boolean) => player.set({ muted: true, speed: 1, loop: true, buffersFully: ahead });
  const seconds = [() => set(), player.play, () => set(true), () => set()].map((act) => {
    act();
    return video.bufferOptions.preferredForwardBufferDuration;
  });
  expect(seconds).toEqual([2, 15, undefined, 15]);
});

test('restores other apps’ volume when a video with sound is closed', () => {
  const player = createPlayer();
  const [video] = mockFilm.all;
  player.set({ muted: false, speed: 1, loop: true });
  player.play();
  expect(audibleVideos.size).toBe(1);
  player.end();
  expect([video.isReleased, video.muted, audibleVideos.size]).toEqual([true, true, 0]);
});

test('Android: unplugging headphones pauses videos with sound', () => {
  for (const muted of [false, true]) {
    const player = createPlayer();
    player.set({ muted, speed: 1, loop: true });
    player.play();
  }
  for (const video of mockFilm.all) video.playing = true;
  DeviceEventEmitter.emit('earphonesOff');
  expect(mockFilm.all.map(({ playing }) => playing)).toEqual([false, true]);
});

test('iOS: retries a failed video a limited number of times', async () => {
  const player = createPlayer();
  const [video] = mockFilm.all;
  const events: string[] = [];
  player.listen((event) => events.push(event));
  player.show('https://storage.example/reel.mp4');
  player.play();
  await act(async () => video.arrive());
  for (let time = 0; time < 4; time++) {
    expect(events).not.toContain('failed');
    video.tell.statusChange({ status: 'error' });
    await act(async () => video.arrive());
  }
  expect(events.at(-1)).toBe('failed');
});

test('reports the end once, never while loading or looping, and then restarts', async () => {
  const player = createPlayer();
  const [video] = mockFilm.all;
  let endCount = 0;
  player.listen((event) => {
    if (event === 'ended') endCount++;
  });
  player.show('story');
  // Android also reports the end before a video has loaded. Both platforms report it after each loop.
  video.tell.playToEnd();
  expect(endCount).toBe(0);
  await act(async () => video.arrive());
  video.currentTime = 30;
  video.tell.playToEnd();
  player.play();
  expect([endCount, video.currentTime]).toEqual([1, 0]);
  player.set({ muted: true, speed: 1, loop: true });
  video.tell.playToEnd();
  expect(endCount).toBe(1);
});

test('iOS: plays the latest source even if earlier ones finish loading later', async () => {
  const player = createPlayer();
  const [video] = mockFilm.all;
  const request = (source: string) => {
    player.show(source);
    return video.arrive;
  };
  const [first, finishFirst, newest] = [request('first'), request('second'), request('first')];
  player.play();
  // The cancelled load resolves as if it had succeeded.
  await act(async () => first());
  player.set({ muted: false, speed: 1, loop: true });
  expect(video.playing).toBe(false);
  await act(async () => newest());
  expect(playing()).toEqual(['first']);
  await act(async () => finishFirst());
  video.tell.sourceChange({ source: { uri: 'second' } });
  await act(async () => video.arrive());
  video.tell.sourceChange({ source: { uri: 'first' } });
  expect([playing(), player.isLoading]).toEqual([['first'], false]);
});
