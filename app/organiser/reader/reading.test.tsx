/*
 * Checks that a long text keeps its reading place when it is reopened, when others change it, and
 * while a line is followed. Document puts the hooks and SteadyPlace on one scroll area; the tests
 * draw it, scroll it and compare pixels. In the plain list, paragraph n begins at n × 50 px and
 * carries line n × 10.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from '~/lib/testing/render';
import { SteadyPlace } from './SteadyPlace';
import { useFollowLine } from './useFollowLine';
import { useReadingPlace } from './useReadingPlace';

const paragraphs = Array.from({ length: 30 }, (_, index) => `Paragraph ${index}`);

/** Blocks that begin on every tenth line, in an area of 200 px. Each line of a text is 50 px high. */
function Document({
  texts = paragraphs,
  line = null,
  name = '',
}: {
  texts?: string[];
  line?: number | null;
  name?: string;
}) {
  const [area, setArea] = useState<HTMLElement | null>(null);
  // Line numbers come from position alone, so a text put in front renumbers all that follow, and
  // only their words can find them again.
  const blocks = texts.map((text, index) => ({ line: index * 10, text }));
  const { mark, detached, resume } = useFollowLine(area, line, line !== null, texts);
  useReadingPlace(area, name, texts);
  return (
    <>
      <div ref={setArea} data-testid="area" data-mark={mark} style={{ height: 200, overflow: 'auto' }}>
        <SteadyPlace area={area} shown={texts}>
          {blocks.map(({ line, text }) => (
            <div key={line} data-line={line} style={{ lineHeight: '50px', whiteSpace: 'pre' }}>
              {text}
            </div>
          ))}
        </SteadyPlace>
      </div>
      {detached && (
        <button type="button" onClick={resume}>
          Follow
        </button>
      )}
    </>
  );
}

const area = () => page.getByTestId('area').element();
/**
 * Waits for the scroll event, so the target must differ from the current position: setting the
 * same one fires no event and this would never resolve.
 */
const scrollTo = (top: number) =>
  new Promise((scrolled) => {
    area().addEventListener('scroll', scrolled, { once: true });
    area().scrollTop = top;
  });

test('a document opens where it was left, also after an edit, and at the top when it was left there', async () => {
  const draw = await render(<Document name="doc:a" />);
  const reopen = async (texts: string[]) => {
    await draw(null);
    await draw(<Document name="doc:a" texts={texts} />);
    return area().scrollTop;
  };
  await scrollTo(520);
  // 520 is 20 px into Paragraph 10, which moves from 500 to 550. Unmounting saves a scroll that is
  // still waiting out its delay.
  expect(await reopen(['A new start', ...paragraphs])).toBe(570);
  await scrollTo(520);
  expect(await reopen(paragraphs.map((text) => `${text}, rewritten`))).toBe(520);
  await scrollTo(0);
  expect(await reopen(paragraphs)).toBe(0);
});

test('a text that others change stays where the reader is, also right after they have scrolled', async () => {
  const draw = await render(<Document name="doc:b" />);
  await scrollTo(520);
  await draw(<Document name="doc:b" texts={['One more', 'And another', ...paragraphs]} />);
  await expect.poll(() => area().scrollTop).toBe(620);
  await scrollTo(730);
  // Paragraph 13 stood at 750, 20 px below the view's top; now it begins at 500, hence 480.
  await draw(<Document name="doc:b" texts={paragraphs.slice(3)} />);
  await expect.poll(() => area().scrollTop).toBe(480);
});

const longText = `Long${'\n.'.repeat(7)}`;

// The long text begins at 500. Next moves from 900 to 550 and stays 120 px down. Short is too low
// for the old offset of -100, so it sits at the top. So stands twice and could be mistaken, so B
// is held at 50.
test.each([
  ['a text of which the end is in view', 780, [longText, 'Next'], ['Short', 'Next'], 'Next', 120],
  ['the only text in view', 600, [longText, 'Next'], ['Short', 'Next'], 'Short', 0],
  ['one above texts that look alike', 650, ['Gone', 'So', 'A', 'So', 'B'], ['So', 'A', 'So', 'B'], 'B', 50],
])('what is in view stays there when others change %s', async (_name, place, before, after, text, top) => {
  const around = (texts: string[]) => [...paragraphs.slice(0, 10), ...texts, ...paragraphs.slice(10)];
  const draw = await render(<Document texts={around(before)} />);
  await scrollTo(place);
  await draw(<Document texts={around(after)} />);
  const { y } = page.getByText(text, { exact: true }).element().getBoundingClientRect();
  expect(y - area().getBoundingClientRect().y).toBe(top);
});

test('the line being read is followed until the user scrolls, and again on request', async () => {
  const draw = await render(<Document line={104} />);
  await expect.poll(() => area().scrollTop, { timeout: 5_000 }).toBe(440);
  // A dispatched wheel event scrolls nothing itself; hearing it is what detaches the view.
  area().dispatchEvent(new WheelEvent('wheel'));
  await expect.element(page.getByText('Follow')).toBeVisible();
  await draw(<Document line={200} />);
  expect([area().getAttribute('data-mark'), area().scrollTop]).toEqual(['200', 440]);
  await page.getByText('Follow').click();
  await expect.poll(() => area().scrollTop, { timeout: 5_000 }).toBe(940);
});
