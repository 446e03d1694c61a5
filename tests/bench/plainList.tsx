import { memo, type ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { phone, settle, type Work } from './figures';

interface TextRow {
  id: string;
  text: string;
}

const PlainRow = memo(({ row }: { row: TextRow }) => <div className="msg">{row.text}</div>);

export const layOut = () => document.body.getBoundingClientRect();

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
  const place = phone();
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

/** One more word in the last row of a list that does nothing else, drawn and laid out. */
export async function plainWords(texts: TextRow[]): Promise<Work & { close: () => void }> {
  let rows = texts;
  const listed = () => rows.map((row) => <PlainRow key={row.id} row={row} />);
  const list = await showList(listed());
  const grow = growingText(rows.at(-1)?.text ?? '');
  const run = () => {
    const text = grow();
    rows = rows.map((row, at) => (at === rows.length - 1 ? { ...row, text } : row));
    list.draw(listed());
    layOut();
  };
  return { run, calls: 20, close: list.close };
}
