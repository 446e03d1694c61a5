/*
 * Checks the texts and the replay rule of a log entry from end to end: a fake server sends it, the
 * real fetch parses it, and the label functions read the result.
 */
import { expect, test } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';

/** Reads one entry as the server sent it. */
async function shown(entry: object) {
  await startCore(pairedWithBoth(), () => ({ items: [{ id: 1, ...entry }] }));
  const { translate, translateRich } = await import('~/i18n/runtime');
  const { canPlayAgain, musicEventLabels, musicWhyText } = await import('./entryTexts');
  const [parsed] = await (await import('~/core/api/media/musicBed')).fetchMusicLog(home);
  const t = Object.assign(translate, { rich: translateRich });
  return parsed && { why: musicWhyText(t, parsed), end: musicEventLabels(t).end(parsed), again: canPlayAgain(parsed) };
}

// A `why` that is no object falls back to the entry's own source. 'stream' is listed and gets its
// text, while 'constructor' is not an own key of the table and shows as it came. 75.4 seconds read
// 1:15.
test.each([
  [
    { source: 'library', why: 'no object', history_id: 3 },
    { why: 'from the music library', again: true },
  ],
  [{ why: { source: 'app', reported: 'app', style: 'auto', line: 5 } }, { why: 'reported by the app', again: false }],
  [
    { source: 'generated', history_id: 3, why: { fell_back_to: 'stream' } },
    { why: 'made for it, fell back to streamed', again: false },
  ],
  [
    { kind: 'tune', history_id: 3, why: { fell_back_to: 'constructor', for: 'x' } },
    { why: 'fell back to constructor', again: false },
  ],
  [{ outcome: 'stopped', pos_s: 75.4 }, { end: 'stopped at 1:15' }],
  [{ outcome: 'stopped' }, { end: 'stopped' }],
])('the entry %j shows %j', async (entry, texts) => {
  // Compares only the fields that a row names.
  expect(await shown(entry)).toMatchObject(texts);
});
