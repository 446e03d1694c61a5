import { memo } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { type Figure, frame, timeOf, until } from './figures';
import { openThread } from './openThread';
import { benchMessage, benchTalk, textOf } from './talk';

const layOut = () => document.body.getBoundingClientRect();

/** One more word of the last reply of this many, drawn and laid out. */
async function wordInThread(count: number): Promise<number> {
  const thread = await openThread();
  thread.snapshot(benchTalk(count));
  await until(() => thread.rows() === count);
  for (let settled = 0; settled < 30; settled += 1) await frame();
  const last = benchMessage(count - 1);
  let text = textOf(last);
  const time = await timeOf(() => {
    text += ' word';
    flushSync(() => thread.tell('message', { op: 'replace', message: benchMessage(count - 1, text) }));
    layOut();
  });
  thread.close();
  return time;
}

interface PlainRow {
  id: string;
  text: string;
}

const PlainRow = memo(({ row }: { row: PlainRow }) => <div className="msg">{row.text}</div>);

/** The same in a plain list. */
async function wordInList(count: number): Promise<number> {
  const place = document.body.appendChild(document.createElement('div'));
  place.style.cssText = 'height: 100vh; overflow: auto';
  const root = createRoot(place);
  let rows: PlainRow[] = benchTalk(count).map((message) => ({ id: message.id, text: textOf(message) }));
  const draw = () => flushSync(() => root.render(rows.map((row) => <PlainRow key={row.id} row={row} />)));
  draw();
  place.scrollTop = place.scrollHeight;
  for (let settled = 0; settled < 30; settled += 1) await frame();
  const time = await timeOf(() => {
    rows = rows.map((row, at) => (at === count - 1 ? { ...row, text: `${row.text} word` } : row));
    draw();
    layOut();
  });
  root.unmount();
  place.remove();
  return time;
}

/** The cost of one streamed word, against a plain list of the same texts. The longest thread stands for the promise. */
export async function threadWord(): Promise<Figure[]> {
  const figures: Figure[] = [];
  for (const count of [60, 500, 2_000]) {
    const baseline = await wordInList(count);
    figures.push({ name: `thread.word.${count}`, value: await wordInThread(count), unit: 'ms', baseline });
  }
  const longest = figures[2] as Figure;
  return [{ ...longest, name: 'thread.word' }, ...figures.slice(0, 2)];
}
