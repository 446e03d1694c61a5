import { memo, type ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { settle, timeOf } from './figures';

interface TextRow {
  id: string;
  text: string;
}

const PlainRow = memo(({ row }: { row: TextRow }) => <div className="msg">{row.text}</div>);

export const layOut = () => document.body.getBoundingClientRect();

/** Rounds enough for the browser to have compiled what runs. */
export const measuredWords = { calls: 20, rounds: 60 };

/** A text that grows word by word, and begins again when it has become long. */
export function growingText(start: string) {
  let words = 0;
  return () => {
    words = (words + 1) % 60;
    return start + ' word'.repeat(words);
  };
}

/** Shows a list at its end, and waits until it has come to rest. */
export async function showList(list: ReactNode) {
  const place = document.body.appendChild(document.createElement('div'));
  place.style.cssText = 'height: 100vh; overflow: auto';
  const root = createRoot(place);
  const draw = (list: ReactNode) => flushSync(() => root.render(list));
  draw(list);
  place.scrollTop = place.scrollHeight;
  await settle();
  return {
    draw,
    lastText: () => place.lastElementChild?.textContent,
    close() {
      root.unmount();
      place.remove();
    },
  };
}

/** The cost of one more word in the last row of a list that does nothing else, drawn and laid out. */
export async function wordInList(texts: TextRow[]): Promise<number> {
  let rows = texts;
  const listed = () => rows.map((row) => <PlainRow key={row.id} row={row} />);
  const list = await showList(listed());
  const grow = growingText(rows.at(-1)?.text ?? '');
  const time = await timeOf(() => {
    const text = grow();
    rows = rows.map((row, at) => (at === rows.length - 1 ? { ...row, text } : row));
    list.draw(listed());
    layOut();
  }, measuredWords);
  list.close();
  return time;
}
