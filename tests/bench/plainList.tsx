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
  const time = await timeOf(() => {
    rows = rows.map((row, at) => (at === rows.length - 1 ? { ...row, text: `${row.text} word` } : row));
    list.draw(listed());
    layOut();
  });
  list.close();
  return time;
}
