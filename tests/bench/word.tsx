import { flushSync } from 'react-dom';
import { type Figure, settle, timeOf, until } from './figures';
import { openThread } from './openThread';
import { growingText, layOut, measuredWords, wordInList } from './plainList';
import { benchMessage, benchTalk, textOf } from './talk';

/** One more word of the last reply of this many, drawn and laid out. */
async function wordInThread(count: number): Promise<number> {
  const thread = await openThread();
  thread.snapshot(benchTalk(count));
  await until(() => thread.rows() === count);
  await settle();
  const grow = growingText(textOf(benchMessage(count - 1)));
  const time = await timeOf(() => {
    const message = { ...benchMessage(count - 1, grow()), turn: { running: true } };
    flushSync(() => thread.tell('message', { op: 'replace', message }));
    layOut();
  }, measuredWords);
  thread.close();
  return time;
}

/** The cost of one streamed word, against a plain list of the same texts. The longest thread stands for the promise. */
export async function threadWord(): Promise<Figure[]> {
  const figures: Figure[] = [];
  for (const count of [60, 500, 2_000]) {
    const baseline = await wordInList(benchTalk(count).map((message) => ({ id: message.id, text: textOf(message) })));
    figures.push({ name: `thread.word.${count}`, value: await wordInThread(count), unit: 'ms', baseline });
  }
  const longest = figures[2] as Figure;
  return [{ ...longest, name: 'thread.word' }, ...figures.slice(0, 2)];
}
