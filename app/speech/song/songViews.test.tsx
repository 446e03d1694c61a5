/*
 * Runs the song and music views in a browser against two fakes: a `fetch` stub for the server and
 * `__fakeSong` for the phone's player. Tests press or drag keys, then compare the page with the
 * requests recorded in `posted` and `phoneActions`. The fakes read shared variables at each call,
 * so a test can change the song, hold an answer back or start refusing midway; `beforeEach` sets
 * these back.
 */
import type { ReactNode } from 'react';
import { createMemoryRouter } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { sendMusicAction } from '~/core/api/media/music';
import { useMusicPoll } from '~/core/api/media/nowPlaying';
import type { SongStatus } from '~/core/native/speech/song';
import { pairPage } from '~/core/pairing/testPairing';
import { resetAllServerStores } from '~/core/servers/serverStore';
import { wireCore } from '~/core/wire';
import { pressOn as touch } from '~/shell/gestures/testPointer';
import { resetTips } from '~/shell/tips/tips';
import { render } from '~/shell/ui/render';
import { InSpeechProvider } from '~/speech/store/SpeechProvider';
import { DockedSongBar } from './bar/SongBar';
import { SongNowPanel } from './bar/SongNowPanel';
import { VoiceMusicBar } from './bar/VoiceMusicBar';
import { PlayerLevels, SingSettings } from './levels/PlayerLevels';
import { TuneLevel } from './levels/SongVolume';
import { songVoiceCommand } from './songCommands';
import { currentSong } from './state/playingSong';
import { songReading } from './state/testSong';
import { useSong } from './useSong';

wireCore();

/**
 * Tests count from this -7: one key press to the right posts -6, one to the left shows -8.
 */
const gain = { id: 'gain_db', kind: 'range', label: 'Backing', min: -30, max: 0, unit: 'dB', value: -7, set: true };
const outro = { id: 'vocal', kind: 'bool', label: 'Outro', value: true };
/**
 * The first of three tracks, and paused: there is no previous track, and the main key offers to
 * play.
 */
const playing = { title: 'Salt Meadow', pos_ms: 2_000, dur_ms: 200_000, paused: true, queue: { pos: 0, count: 3 } };
/**
 * Answers by path; a read of any other path gets an empty object. The rotation of 1 is where the
 * dial starts.
 */
const answers: Record<string, object> = {
  '/features': { music_voted: true },
  '/music/voted': { voted: { rotation: 1 } },
  '/music': { now: playing },
  '/speech/balance': { balance: 0 },
  '/speech/music-bed': { settings: [gain, outro] },
};

function Docked() {
  const playing = useSong();
  return playing && <DockedSongBar song={playing} />;
}

let song: SongStatus;
let refuses = false;
/** While set, POSTs wait for it. */
let gate: Promise<void> | undefined;
/** While set, reads of the player's state wait for it. */
let musicRead: Promise<Response> | undefined;
let posted: object[] = [];
let phoneActions: object[] = [];

// A POST is recorded before it waits for the gate, so a test can see a request that has no answer
// yet. Whether it is refused is decided after the gate opens, and refused requests stay in
// `posted`.
vi.stubGlobal('fetch', async (url: string, { method, body }: RequestInit = {}) => {
  const { pathname } = new URL(url);
  if (method !== 'POST') return (pathname === '/music' && musicRead) || Response.json(answers[pathname] ?? {});
  // The time of the change differs on each run, so it is dropped before requests are compared.
  const { changed_at: _, ...sent } = JSON.parse(String(body));
  if (!pathname.startsWith('/device')) posted.push(sent);
  await gate;
  if (refuses) return Response.json({ error: 'refused' }, { status: 400 });
  // A setting sent as null falls back to its value above, so clearing `gain_db` answers -7.
  const settings = [gain, outro].map((one) => ({ ...one, value: sent.settings?.[one.id] ?? one.value }));
  // `settings` comes last because it must replace the sent object with the full list.
  return Response.json({ ...answers[pathname], ...sent, settings });
});

vi.stubGlobal('__fakeSong', {
  songStatus: async () => song,
  async songAction(request: { action: string }) {
    phoneActions.push(request);
    // A song that was kept stays kept through later actions, and any action but a stop leaves it
    // up.
    song = { ...song, up: request.action !== 'stop', kept: song.kept || request.action === 'keep' };
    return { ok: true };
  },
});

// The stores and the current song belong to modules and outlive a rendered view, so each test has
// to clear them.
beforeEach(() => {
  pairPage({ base: 'https://desk.test' });
  resetAllServerStores();
  resetTips();
  currentSong.set(null);
  song = songReading();
  refuses = false;
  gate = undefined;
  musicRead = undefined;
  posted = [];
  phoneActions = [];
});

function show(view: ReactNode) {
  const router = createMemoryRouter([{ path: '*', element: <InSpeechProvider value>{view}</InSpeechProvider> }]);
  return render(<RouterProvider router={router} />);
}

const key = (name: string | RegExp) => page.getByRole('button', { name });

/** Drags an element with the mouse, by some px. */
async function drag(testId: string, dx: number, dy: number) {
  // Source and target are the same element, with both points measured from its corner; a negative
  // `dy` drags upwards. The end may lie outside the element.
  const target = page.getByTestId(testId);
  await userEvent.dragAndDrop(target, target, {
    sourcePosition: { x: 20, y: 20 },
    targetPosition: { x: 20 + dx, y: 20 + dy },
    force: true,
  });
}

async function pressOn(slider: string | RegExp, keys: string) {
  const input = page.getByRole('slider', { name: slider });
  await expect.element(input).toBeVisible();
  input.element().focus();
  await userEvent.keyboard(keys);
}

test('a spoken command keeps the song and ends the tip; a dislike stops the song and the commands', async () => {
  await show(<Docked />);
  // The tip has to be seen first, or its absence further down would prove nothing.
  await expect.element(page.getByTestId('song-tip')).toBeVisible();
  // The please, the capital and the exclamation mark do not stop the match.
  expect(songVoiceCommand('Please keep playing!')).toBe('keep');
  await expect.element(key('Playing to the end')).toBeDisabled();
  await expect.element(page.getByTestId('song-tip')).not.toBeInTheDocument();

  await key(/^Dislike/).click();
  await expect.element(page.getByTestId('song-bar')).not.toBeInTheDocument();
  expect(posted).toMatchObject([{ key: 'ferry', verdict: 'dislike' }]);
  expect(phoneActions).toEqual([{ action: 'keep' }, { action: 'stop' }]);
  expect(songVoiceCommand('Please keep playing!')).toBeNull();
});

test('the dial votes once for each step up to its end, and stops at the first failure', async () => {
  await show(<Docked />);
  const dial = page.getByTestId('song-rotation');
  await expect.element(page.getByTestId('song-tip')).toBeVisible();
  await expect.element(dial).toHaveAttribute('aria-valuenow', '1');
  // Takes the dial from 1 to 3, with one vote for each step.
  await drag('song-rotation', 0, -175);
  await expect.poll(() => posted).toMatchObject([{ step: 1, title: 'Tern - Night Ferry' }, { step: 1 }]);
  // Waits until the dial is free again before the next drag.
  await expect.element(dial).toHaveAttribute('aria-disabled', 'false');

  refuses = true;
  await drag('song-rotation', 0, 120);
  await expect.element(page.getByTestId('song-title')).toHaveTextContent('That did not work: refused');
  await expect.element(dial).toHaveAttribute('aria-valuenow', '3');
  // Two votes up and one refused vote down; after the refusal no further step is sent.
  expect(posted).toHaveLength(3);
});

test('all steps of the dial go to the song on which it was turned', async () => {
  let answer = () => {};
  // The promise runs its callback at once, so `answer` holds the real resolver before the drag
  // begins.
  gate = new Promise((resolve) => {
    answer = resolve;
  });
  await show(<Docked />);
  await expect.element(page.getByTestId('song-rotation')).toHaveAttribute('aria-valuenow', '1');
  await drag('song-rotation', 0, -175);
  await expect.poll(() => posted).toMatchObject([{ step: 1 }]);
  // The song changes while the first vote is still unanswered, so the second vote goes out with
  // another title already on the bar.
  song = songReading({ title: 'Salt Meadow', key: 'meadow', video_id: 'kjihgfedcba' });
  await expect.element(page.getByTestId('song-title')).toHaveTextContent('Salt Meadow');
  answer();
  await expect.poll(() => posted).toMatchObject([{ title: 'Tern - Night Ferry' }, { title: 'Tern - Night Ferry' }]);
});

test('the volume replaces the other keys, and a refused volume sets the song back', async () => {
  await show(<Docked />);
  await page.getByTestId('song-volume').click();
  expect(key('Stop the song').query()).toBeNull();
  refuses = true;
  await pressOn(/How loud/, '{ArrowLeft}');
  await expect.element(page.getByRole('alert')).toHaveTextContent('refused');
  // The phone takes the new level first, 95, and is set back to 100 once the server has refused. A
  // balance of 5 stands for media at 95%.
  await expect.poll(() => phoneActions.at(-1)).toEqual({ action: 'level', value: 100 });
  expect([phoneActions[0], posted]).toEqual([{ action: 'level', value: 95 }, [{ balance: 5 }]]);
});

test('a tune has no votes, and its level follows the slider', async () => {
  song = songReading({ tune: true, key: '', video_id: '' });
  await show(<SongNowPanel />);
  await pressOn(/How loud/, '{ArrowRight}');
  await expect.poll(() => posted).toEqual([{ settings: { gain_db: -6 } }]);
  // -6 dB is about half the amplitude, 10^(-6/20) ≈ 0.50, which agrees with a level of 50.
  expect(phoneActions).toEqual([{ action: 'level', value: 50 }]);
  expect(
    page
      .getByRole('button')
      .elements()
      .map(({ ariaLabel }) => ariaLabel),
  ).toEqual(['Stop the song']);
});

test('the folds save the balance and the default level, and roll a refused switch back', async () => {
  await show(
    <>
      <PlayerLevels balance />
      <SingSettings />
    </>,
  );
  await pressOn('Speech and media', '{ArrowLeft}');
  await expect.element(page.getByTestId('speech-balance-levels')).toHaveTextContent('Speech 100% · Media 95%');
  await key(/server's default/).click();
  // The default is asked for with null, not with a number, so the server's own value applies.
  await expect.poll(() => posted).toEqual([{ balance: 5 }, { settings: { gain_db: null } }]);

  refuses = true;
  await page.getByTestId('player-sing-vocal').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('refused');
  // The switch began checked, so the refused click has to leave it checked again.
  await expect.element(page.getByTestId('player-sing-vocal')).toBeChecked();
});

test('two sliders of one setting follow each other', async () => {
  await show(
    <>
      <PlayerLevels />
      <TuneLevel compact />
    </>,
  );
  await pressOn(/^How loud the song plays/, '{ArrowLeft}');
  await expect.element(page.getByTestId('player-level-value')).toHaveTextContent('-8 dB');
});

function Music() {
  const [music, record] = useMusicPoll(true);
  return <div style={{ paddingTop: 200 }}>{music && <VoiceMusicBar music={music} onAnswer={record} />}</div>;
}

test('the music key plays, steps through tracks sideways, and moves the balance upwards', async () => {
  await show(<Music />);
  await expect.element(key('Previous clip')).toBeDisabled();
  await key('Play music').click();
  await expect.poll(() => posted).toHaveLength(1);
  // All in one task: a real drag on a busy machine can start so late that it counts as a hold.
  const dragKey = async (dx: number, dy: number) => {
    const mainKey = page.getByTestId('music-main-key');
    // The key takes no gestures while it is busy, so a drag made before the last action ended
    // would be lost.
    await expect.element(mainKey).toBeEnabled();
    touch(mainKey.element()).to(dx, dy).lift();
  };
  // One of these two drags asks for earlier tracks, which the first track does not have, so it
  // posts nothing. The other steps twice, which makes three requests with the 'resume'.
  await dragKey(-100, 0);
  await dragKey(100, 0);
  await expect.poll(() => posted).toHaveLength(3);
  // Three steps of 10 points upwards: 0 - 10 * 3 = -30.
  await dragKey(0, -150);
  await expect
    .poll(() => posted)
    .toEqual([{ action: 'resume' }, { action: 'next' }, { action: 'next' }, { balance: -30 }]);
});

function PauseKey() {
  const [music, record] = useMusicPoll(true);
  const pause = async () => record(await sendMusicAction('pause'));
  return (
    <button type="button" onClick={pause}>
      {music?.data.now?.paused ? 'Paused' : 'Pause'}
    </button>
  );
}

test('a poll that was under way does not undo the answer of an action', async () => {
  // Holds the first read of the player open, so that the action is answered before the poll.
  let answerPoll = (_: Response) => {};
  musicRead = new Promise((resolve) => {
    answerPoll = resolve;
  });
  await show(<PauseKey />);
  await key('Pause').click();
  await expect.element(key('Paused')).toBeVisible();

  // No later poll answers, so none can hide the fault.
  musicRead = new Promise(() => {});
  const stale = Response.json({ now: { ...playing, paused: false } });
  answerPoll(stale);
  // A used body shows that the page has read the stale answer. The two frames after it give a
  // wrong redraw time to appear before the check.
  await expect.poll(() => stale.bodyUsed).toBe(true);
  await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)));
  expect(key('Paused').query()).not.toBeNull();
});

test('no key of the song waits for the dial', async () => {
  let answer = () => {};
  gate = new Promise((resolve) => {
    answer = resolve;
  });
  await show(<Docked />);
  await expect.element(page.getByTestId('song-rotation')).toHaveAttribute('aria-valuenow', '1');
  await drag('song-rotation', 0, -60);
  await expect.poll(() => posted).toMatchObject([{ step: 1 }]);
  // A press that comes right after the last test's bar has gone doesn't count.
  const stop = async () => {
    // Presses only while no action is recorded, so polling can repeat a press that did not count
    // without sending a second stop.
    if (!phoneActions.length) await key('Stop the song').click();
    return phoneActions;
  };
  await expect.poll(stop).toEqual([{ action: 'stop' }]);
  // The vote is released only now, so the stop above went through while the dial was still
  // waiting.
  answer();
});
