/*
 * Checks in a real browser layout that a height on the screen leads to the right sentence when the
 * reply has no sentence marks, so that the position must come from measured text.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { renderMessageText } from '~/conversation/text/renderMessageText';
import { render } from '~/shell/ui/render';
import { readingPosition } from './readingPosition';

const sentences = ['High water.', 'It comes at noon.', 'Low water.'];
vi.mock('./sentences', () => ({ messageSentences: async () => sentences }));

test('reading from a line on the screen begins with its sentence, however short the line is', async () => {
  await render(
    <div className="line-text" data-rid="7">
      {renderMessageText('High water.\nIt comes\nat noon.\n\nLow water.')}
    </div>,
  );
  for (const [line, sentence] of [
    ['High', 0],
    ['It comes', 1],
    ['at noon', 1],
    ['Low', 2],
  ] as const) {
    const range = document.createRange();
    const texts = [...(page.getByText('High water.').element().childNodes as Iterable<Node>)];
    range.selectNode(texts.find(({ textContent }) => textContent?.startsWith(line)) as Node);
    const { top, height } = range.getBoundingClientRect();
    // For `at noon`, 17 characters without blanks come before the line. The second sentence starts
    // at 10 and the third at 24, so the answer is 1.
    expect(await readingPosition('s', top + height / 2)).toEqual({ kind: 'row', id: 7, sentence });
  }
});
