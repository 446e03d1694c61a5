import { flushSync } from 'react-dom';
import { compare, type Figure, settle, until } from '../figures';
import { growingText, layOut, plainWords } from '../plainList';
import { openThread } from './openThread';
import { benchMessage, benchTalk, textOf } from './talk';

/** One more word of the last reply of this many, drawn and laid out, against one in a plain list of the same texts. */
async function wordAmong(count: number): Promise<Figure> {
  const thread = await openThread();
  const talk = benchTalk(count);
  thread.snapshot(talk);
  await until(() => thread.rows() === count);
  const plain = await plainWords(talk.map((message) => ({ id: message.id, text: textOf(message) })));
  await settle();

  const grow = growingText(textOf(benchMessage(count - 1)));
  const run = () => {
    const message = { ...benchMessage(count - 1, grow()), turn: { running: true } };
    flushSync(() => thread.tell('message', { op: 'replace', message }));
    layOut();
  };
  // A word among few takes so little that it needs more of them for a reading.
  const calls = Math.round(20 + 5_000 / count);
  const figure = await compare(`thread.word.${count}`, { run, calls }, { run: plain.run, calls });
  plain.close();
  thread.close();
  return figure;
}

/** The cost of one streamed word. The longest thread stands for the promise. */
export async function threadWord(): Promise<Figure[]> {
  const [short, long] = [await wordAmong(60), await wordAmong(500)];
  return [{ ...(await wordAmong(2_000)), name: 'thread.word' }, short, long];
}
