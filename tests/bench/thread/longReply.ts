/*
 * Measures how the cost of one streamed word depends on the length of its reply. Both replies
 * stand last in threads of 20 messages, so the reply's length is what differs.
 */
import { flushSync } from 'react-dom';
import { compare, type Figure, settle, until } from '../figures';
import { growingText, layOut } from '../plainList';
import { openThread } from './openThread';
import { benchMessage, benchTalk } from './talk';

const paragraph = 'The tide turns at noon, and the boats lie dry until four. '.repeat(4);
/**
 * A paragraph has 4 × 12 = 48 words, and Array.from cuts the fraction off: 1,000 / 48 gives 20
 * paragraphs, or 960 words.
 */
const replyOf = (words: number) => Array.from({ length: words / 48 }, () => paragraph.trim()).join('\n\n');

/** One more word of a running reply that is 5,000 words long, against one of 1,000 words. */
export async function replyWord(): Promise<Figure[]> {
  const start = async (words: number) => {
    const thread = await openThread();
    thread.snapshot(benchTalk(20));
    await until(() => thread.rows() === 20);
    const grow = growingText(replyOf(words));
    const run = () => {
      const message = { ...benchMessage(19, grow()), turn: { running: true } };
      flushSync(() => thread.tell('message', { op: 'replace', message }));
      layOut();
    };
    // Puts the long text in place of the short message before anything is timed.
    run();
    return { thread, work: { run, calls: 20 } };
  };
  const [short, long] = [await start(1_000), await start(5_000)];
  await settle();
  const figure = await compare('reply.word', long.work, short.work, 30);
  short.thread.close();
  long.thread.close();
  return [figure];
}
