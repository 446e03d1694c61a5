/*
 * Checks the hooks that scroll a document and those that keep time with the speech, in a real
 * browser, because the results depend on layout and scroll events. The document has blocks of a
 * fixed height, so each expected scroll position can be worked out from a line number. The last
 * test feeds speech records into the shared store and counts the renders that follow.
 */
import { useEffect, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { SentenceTimeline } from '~/core/thread/spoken/sentenceTimeline';
import { render } from '~/lib/testing/render';
import { speech } from '~/speech/store/speech';
import { speechRecord } from '~/speech/store/testSpeech';
import { useFollowLine } from './reading/useFollowLine';
import { useReadingPlace } from './reading/useReadingPlace';
import { useElapsedSkew } from './useElapsedSkew';

const paragraphs = Array.from({ length: 30 }, (_, index) => `Paragraph ${index}`);

/** Blocks of 50 px that begin on every tenth line, in an area of 200 px. */
function Document({
  texts = paragraphs,
  line = null,
  name = '',
}: {
  texts?: string[];
  line?: number | null;
  name?: string;
}) {
  // Kept as state, not as a ref, so that the hooks run again with the element once it is mounted.
  const [area, setArea] = useState<HTMLElement | null>(null);
  const { mark, detached, resume } = useFollowLine(area, line, line !== null, texts);
  useReadingPlace(area, name, texts);
  return (
    <>
      <div ref={setArea} data-testid="area" data-mark={mark} style={{ height: 200, overflow: 'auto' }}>
        {texts.map((text, index) => (
          <div key={text} data-line={index * 10} style={{ height: 50 }}>
            {text}
          </div>
        ))}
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
 * Waits for the scroll event, so that listeners on the area have been told of the new position.
 * `top` must differ from the present position, or no event comes and the promise never settles.
 */
const scrollTo = (top: number) =>
  new Promise((scrolled) => {
    area().addEventListener('scroll', scrolled, { once: true });
    area().scrollTop = top;
  });

test('a document opens where it was left, also after an edit, and at the top when it was left there', async () => {
  const draw = await render(<Document name="doc:a" />);
  // Drawing nothing in between unmounts the document, so the next draw opens it anew and has to
  // find the place again.
  const reopen = async (texts: string[]) => {
    await draw(null);
    await draw(<Document name="doc:a" texts={texts} />);
    return area().scrollTop;
  };
  await scrollTo(520);
  // 520 is 20 px into Paragraph 10, which starts at 500. The added block moves that paragraph to
  // 550, and 550 + 20 = 570.
  expect(await reopen(['A new start', ...paragraphs])).toBe(570);
  await scrollTo(520);
  // No paragraph has its old text now, so there is none to find again and the old position of 520
  // holds.
  expect(await reopen(paragraphs.map((text) => `${text}, rewritten`))).toBe(520);
  await scrollTo(0);
  expect(await reopen(paragraphs)).toBe(0);
});

test('the line being read is followed until the user scrolls, and again on request', async () => {
  const draw = await render(<Document line={104} />);
  await expect.poll(() => area().scrollTop, { timeout: 5_000 }).toBe(440);
  area().dispatchEvent(new WheelEvent('wheel'));
  await expect.element(page.getByText('Follow')).toBeVisible();
  await draw(<Document line={200} />);
  expect([area().getAttribute('data-mark'), area().scrollTop]).toEqual(['200', 440]);
  await page.getByText('Follow').click();
  await expect.poll(() => area().scrollTop, { timeout: 5_000 }).toBe(940);
});

const drawn = vi.fn();

function Skew({ timeline }: { timeline: SentenceTimeline }) {
  const { skew } = useElapsedSkew('a', timeline, () => {});
  // Without a dependency list this runs after every render, so `drawn` gets one call for each.
  useEffect(() => void drawn(skew));
  return null;
}

test('a poll redraws the page only when it changes the skew, and another reply starts without one', async () => {
  const poll = (nowAskedAt: number, pos: number) =>
    speech.state.set((state) => ({ ...state, nowAskedAt, now: speechRecord({ live: true, session: 'a', pos }) }));
  const first = { sentences: ['One.'], offsets: [], sentence: null, elapsed: 0, delay: 0, paused: false, anchorMs: 0 };
  const draw = await render(<Skew timeline={first} />);
  poll(3_000, 1);
  // By the clock the reply is at 3 s, but the record says 1 s. That is 2 s apart, which the meter
  // gives as 1.9.
  await expect.poll(() => drawn.mock.lastCall).toEqual([1.9]);
  // 4 − 2 is again 2 s, so the skew stays the same. The frame after it gives an unwanted redraw
  // time to show up.
  poll(4_000, 2);
  await new Promise(requestAnimationFrame);
  await draw(<Skew timeline={{ ...first, sentences: ['Two.'] }} />);
  // Exactly three renders: the first, the new skew and the other reply. A redraw by the second
  // poll would add another 1.9.
  expect(drawn.mock.calls.flat()).toEqual([0, 1.9, 0]);
});
