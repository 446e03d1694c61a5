/*
 * Checks which texts count as messy, how long a vetted mark holds, and what the services make of
 * odd, empty or absent answers. The service tests go through `answering`, which starts a core with
 * a canned answer and then imports the services; its `sent` list shows what was posted and to
 * which server.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { other, pairedWithBoth, startCore } from '~/core/net/testCore';
import { looksMessy, rememberVetted, takeVetted } from './tidyOffer';

afterEach(() => void vi.useRealTimers());

test.each([
  ['um, um, um', false],
  ['See you at the theatre.', false],
  ['It looks like, well, rain.', false],
  ['Umm, see you there.', true],
  ['I think it I think it is fine.', true],
  ['Can we meet at can we meet at six?', true],
  ['What I do I do well.', false],
  ['It went on day after day after day after day.', false],
  ['Lo aprendemos a poco a poco.', false],
  ['Ein Bier ist ein Bier ist ein Bier.', false],
  ['On Monday-- no, Tuesday.', true],
  ['See you at 8 -- bring the boat!', false],
  ['Schau mal: https://a.test/a--bCdEf', false],
  ['We could all meet at the station at six', true],
  ['bin gleich da, warte kurz!', false],
  ['Ich komme heute um acht.', false],
  ['Das ist größer, als er denkt.', false],
  ['Nous nous voyons demain.', false],
  ['Do you know Bo? I would rather walk.', false],
  ['Nos vemos — si puedo — mañana.', false],
  ['Ci vediamo stasera, va bene?', false],
  ['Vi ses där klockan åtta.', false],
  ['明日の八時に駅で会いましょう。', false],
  ['我们明天八点在车站见。', false],
  ['हम कल शाम छह बजे स्टेशन पर मिलेंगे।', false],
  ['Wir kommen um acht, um, falls nötig, noch zu essen.', false],
  ['Je ne sais pas… peut-être demain.', false],
  ['Äh, ich komme, ähm, später.', true],
  ['On se voit, euh, demain.', true],
  ['えーっと明日は、八時に会いましょう。', true],
])('“%s” looks messy: %s', (text, messy) => expect(looksMessy(text)).toBe(messy));

// Only dictated words are judged by a lowercase start, from four words on. "iPhone" passes because
// its first small letter is followed directly by another letter.
test.each([
  ['see you at six.', true],
  ['Let’s meet at seven, sorry, I mean eight.', true],
  ['Let’s meet at seven, or rather eight.', true],
  ['I mean what I say.', false],
  ['iPhone ist da, ich bringe ihn mit.', false],
])('dictated, “%s” looks messy: %s', (text, messy) => expect(looksMessy(text, true)).toBe(messy));

test('a vetted text is taken once, within a minute', () => {
  rememberVetted('a  b ', 0);
  rememberVetted('c', 0);
  // The calls run in order: the first uses up the mark of "a b", so the second finds none, and "c"
  // is 61 seconds old, past the limit of 60. Spaces are collapsed on both sides, which lets "a  b
  // " match.
  expect([takeVetted('a b', 59_000), takeVetted('a b', 59_000), takeVetted('c', 61_000)]).toEqual([true, false, false]);
});

async function answering(answer: object | 'silent') {
  const { sent } = await startCore(pairedWithBoth(), () => answer);
  return { sent, ...(await import('./services')) };
}

test('a doubt without a gist is no doubt, and a confidence of 0 is not sent', async () => {
  const { voiceCheck, sent } = await answering({ sure: false, gist: ' ', spoken: true });
  // `voiceCheck` passes on only a doubt that has a gist. Otherwise it builds a fixed result, so
  // `spoken` is false here although the server said true.
  expect(await voiceCheck({ text: 'hi', session: 's1', confidence: 0 }, other)).toEqual({
    sure: true,
    gist: '',
    spoken: false,
  });
  expect(sent.at(-1)).toMatchObject({ to: other, body: { text: 'hi', session: 's1' } });
});

test('an unchanged text is not messy, and a chat on the phone is not named', async () => {
  const { tidyText, sent } = await answering({ messy: true, tidy: '\nhi there ' });
  // Once its line break and last blank are trimmed, the tidied text equals the given one, which
  // outweighs the server's `messy: true`.
  expect(await tidyText({ text: 'hi there', session: 'phone.1' })).toMatchObject({ messy: false, why: 'unchanged' });
  expect(sent.at(-1)?.body).toEqual({ text: 'hi there' });
});

test('at most four distinct quick replies are kept', async () => {
  // Trimming makes "a" and " a " one reply and the blank one disappears; "e" would be the fifth
  // and is cut. The draft loses its line breaks but keeps its leading blank.
  const { draftReply } = await answering({ draft: '\n Hi\n', replies: ['a', ' a ', '', 7, 'b', 'c', 'd', 'e'] });
  expect(await draftReply({ context: [] })).toEqual({
    draft: ' Hi',
    replies: ['a', 'b', 'c', 'd'],
    why: '',
  });
});

test('a message is tidied and drafted by the server of its chat', async () => {
  const { tidyText, draftReply, sent } = await answering({});
  // This has to come before the two calls, since each looks up the server of its chat when it is
  // made.
  (await import('~/core/net/routing/threadServers')).setThreadServer('s1', other);
  await tidyText({ text: 'hi there', session: 's1' });
  await draftReply({ context: [], session: 's1' });
  expect(sent.map(({ to }) => to)).toEqual([other, other]);
});

test('a server that does not answer holds nothing up', async () => {
  const { voiceCheck, tidyText, draftReply } = await answering('silent');
  // Fake time must be on before the calls, because each sets its own timer at once: 4,500 ms for
  // the two checks and 10,000 ms for the draft.
  vi.useFakeTimers();
  const answers = Promise.all([voiceCheck({ text: 'a' }, other), tidyText({ text: 'a' }), draftReply({ context: [] })]);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await answers).toMatchObject([
    { sure: true },
    { messy: false, why: 'failed' },
    { error: { message: 'no_answer' } },
  ]);
});
