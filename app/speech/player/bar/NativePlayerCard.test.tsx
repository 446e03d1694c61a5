/*
 * Runs the whole speech bar against a fake native shell and a stubbed server, and checks what
 * reaches the phone's player and what its keys send back. State goes in through the speech store
 * and published timelines, cards are read from the shell's recorded calls, and commands from
 * `posted`. The steps build on each other, so their order matters.
 */
import { createMemoryRouter } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { expect, test, vi } from 'vitest';
import { installFakeShell } from '~/core/native/fakeShell';

/**
 * Comes before the dynamic imports below, so that a module which looks for the shell while it
 * loads finds this one.
 */
const shell = installFakeShell({ Screen: { player: {} } });
const { writeSecure } = await import('~/core/servers/secureStorage');
const { pairPage } = await import('~/core/pairing/testPairing');
const { wireCore } = await import('~/core/wire');
const { render } = await import('~/shell/ui/render');
const { publishTimeline } = await import('~/core/thread/spoken/publishedTimelines');
const { InSpeechProvider } = await import('~/speech/store/SpeechProvider');
const { speech } = await import('~/speech/store/speech');
const { speechRecord } = await import('~/speech/store/testSpeech');
const { SpeechBar } = await import('./SpeechBar');

const now = speechRecord({ live: true, session: 'tides', title: 'Tides', pos: 10, dur: 40, sentence: 'Two.' });
const posted: object[] = [];
// Keeps only the bodies of POSTs to speech routes. `/speech/now` answers with the fixed record,
// and other calls get such a body echoed with `start: 1`.
vi.stubGlobal('fetch', async (url: string, { method, body }: RequestInit = {}) => {
  const sent = method === 'POST' && url.includes('/speech/') ? JSON.parse(String(body)) : undefined;
  if (sent) posted.push(sent);
  return Response.json(url.endsWith('/speech/now') ? now : { start: 1, ...sent });
});

const card = () => shell.calls.findLast(([method]) => method === 'Screen.player')?.[1];

test('the phone’s player mirrors the bar, steers the reply, and is cleared when the bar goes', async () => {
  wireCore();
  pairPage({ base: 'https://desk.test' });
  await writeSecure('mivora.chat.device', localStorage['mivora.chat.device']);
  speech.state.set((state) => ({ ...state, now }));
  // The text may grow while its offsets stay the same.
  const clock = { offsets: [0, 10, 22], sentence: null, elapsed: 11, delay: 0, paused: true, anchorMs: 0 };
  publishTimeline('tides', { ...clock, sentences: ['One.', 'Two.'] });
  publishTimeline('tides', { ...clock, sentences: ['One.', 'Two.', 'Three.'] });
  const keep = { on: true, busy: true, toggle: vi.fn() };
  const bar = (
    <InSpeechProvider value>
      <SpeechBar here="tides" keep={keep} />
    </InSpeechProvider>
  );
  const router = createMemoryRouter([
    { path: '/', element: bar },
    { path: '/away', element: null },
  ]);
  await render(<RouterProvider router={router} />);
  // Of 40 seconds, the offsets 10 and 22 become 0.25 and 0.55, and the one at 0 is dropped.
  const shown = { title: 'Tides', time: '0:10 / 0:40', marks: [0.25, 0.55], words: 'Two.', next: 'Three.' };
  await expect.poll(card).toMatchObject({ ...shown, keep: 1, scope: 'all' });

  // `keep.busy` is true, so this key must do nothing. The exact length of `posted` below also
  // shows that it sent no command.
  shell.fire('Screen', 'playerKey', { key: 'keepReading' });
  shell.fire('Screen', 'playerKey', { key: 'scope:thread' });
  await expect.poll(card).toMatchObject({ scope: 'thread' });
  // Half of 40 is 20 seconds, nearer to the sentence at 22 than to the one at 10, hence index 2.
  shell.fire('Screen', 'playerSeek', { at: 0.5, phase: 'end' });
  await expect.poll(() => posted).toMatchObject([{ per_thread: true }, { action: 'goto-sentence', arg: 2 }]);
  expect(keep.toggle).not.toHaveBeenCalled();
  shell.fire('Screen', 'playerKey', { key: 'previous' });
  await expect.poll(() => posted.at(-1)).toMatchObject({ action: 'skip-' });

  // Letting go at the very end must ask for `jump-end` and not for a sentence.
  for (const phase of ['move', 'end']) shell.fire('Screen', 'playerSeek', { at: 1, phase });
  await expect.poll(() => posted.at(-1)).toMatchObject({ action: 'jump-end' });
  // A new turn at 2 seconds must replace the position left by the drag.
  speech.state.set((state) => ({ ...state, now: { ...now, turn: { id: 2, at: 2 }, pos: 2 } }));
  await expect.poll(card).toMatchObject({ time: '0:02 / 0:40' });

  await router.navigate('/away');
  await expect.poll(card).toMatchObject({ live: false, title: '', progress: -1, keep: -1, speed: '' });
});
