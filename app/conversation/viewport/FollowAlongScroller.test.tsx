/*
 * Tries the scroller in a real browser, with its layout, scrolling and focus. The helpers lay out
 * a conversation in a view 600 pixels high, whose sticky footer covers the lowest 200, and start a
 * scroller on it. A test then focuses, scrolls, presses or resizes something and measures where
 * the text stands. What should happen is mostly awaited with a poll; what should not happen is
 * mostly checked after a short pause. Each test ends its scroller last.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { sleep } from '~/lib/time';
import { render } from '~/shell/ui/render';
import { fromBottom } from './distance';
import { FollowAlongScroller } from './FollowAlongScroller';

/** A conversation with a key at its top, one far below, and a last one of this height. */
async function open(lastHeight: number) {
  await render(
    <div className="viewport" style={{ height: 600, overflow: 'auto' }}>
      <div className="messages">
        <button type="button">First</button>
        <div style={{ height: 900 }} />
        <button type="button">Next</button>
        <button type="button" style={{ height: lastHeight }}>
          Last
        </button>
      </div>
      <div className="footer" style={{ position: 'sticky', bottom: 0, height: 200 }} />
    </div>,
  );
  const view = document.querySelector('.viewport') as HTMLElement;
  const onFootChange = vi.fn();
  const onFollowChange = vi.fn();
  // The return type is written out because a test later has `spokenSentence` return an element,
  // which the type of a bare `null` would not allow.
  const deps = { onFootChange, onFollowChange, hasNews: () => false, spokenSentence: (): Element | null => null };
  return { view, deps, onFootChange, onFollowChange, scroller: new FollowAlongScroller(view, deps) };
}

test('a focused element scrolls out from under the footer, and a tall one shows its start', async () => {
  const { view, scroller } = await open(2_000);
  const box = () => document.activeElement?.getBoundingClientRect() ?? new DOMRect();
  const top = () => box().top - view.getBoundingClientRect().top;
  await userEvent.tab();
  await userEvent.tab();
  // The footer covers what is below 400, that is 600 less 200, so the lower edge of the key has to
  // be above that.
  await expect.poll(() => top() + box().height).toBeLessThan(400);
  await userEvent.tab();
  // This key is 2000 pixels high and can't fit into 400, so only its start is asked to be in view.
  await expect.poll(top).toBeGreaterThan(-2);
  expect(top()).toBeLessThan(400);
  scroller.end();
});

test('focusing a key near the bottom does not stop a scroll to the bottom', async () => {
  const { view, scroller, onFootChange } = await open(150);
  await userEvent.tab();
  await expect.poll(() => onFootChange.mock.lastCall).toEqual([false]);
  scroller.toFoot();
  // `preventScroll` keeps the browser from scrolling to the key by itself, which would disturb the
  // way to the bottom that is tested here.
  [...view.querySelectorAll('button')][1]?.focus({ preventScroll: true });
  await expect.poll(() => view.scrollHeight - view.clientHeight - view.scrollTop).toBeLessThan(2);
  // The whole list is compared: the bottom is reached once, with no report in between that it was
  // left again.
  expect(onFootChange.mock.calls).toEqual([[false], [true]]);
  scroller.end();
});

test('a long message that has the focus itself, as after a question, leaves the reader where they are', async () => {
  const { view, scroller } = await open(20);
  const row = document.createElement('article');
  row.className = 'msg';
  row.tabIndex = -1;
  row.style.height = '2000px';
  view.querySelector('.messages')?.append(row);
  await userEvent.tab();
  scroller.toFoot();
  await expect.poll(() => fromBottom(view)).toBeLessThan(2);
  row.focus({ preventScroll: true });
  // The view is at the bottom already, so a poll would pass at once. The pause gives a wrong
  // scroll time to show.
  await sleep(200);
  expect(fromBottom(view)).toBeLessThan(2);
  scroller.end();
});

test('text at the end stays where it is while it is pressed or selected, and more is followed again after', async () => {
  const { view, scroller } = await open(20);
  const text = document.createElement('p');
  text.textContent = 'High water is at noon.';
  const messages = view.querySelector('.messages');
  messages?.append(text);
  const left = () => Math.round(fromBottom(view));
  scroller.toFoot();
  await expect.poll(left).toBe(0);

  const point = (type: string) => text.dispatchEvent(new PointerEvent(type, { isPrimary: true, bubbles: true }));
  // Pressing and selecting go through the same steps. Each round ends at the bottom again, which
  // is where the next has to start.
  for (const [hold, letGo] of [
    [() => point('pointerdown'), () => point('pointerup')],
    [() => getSelection()?.selectAllChildren(text), () => getSelection()?.removeAllRanges()],
  ] as const) {
    hold();
    await sleep(50);
    const { top } = text.getBoundingClientRect();
    // These 90 pixels come in below the text. If the view followed them, the text would move up by
    // as much.
    messages?.append(Object.assign(document.createElement('div'), { style: 'height: 90px' }));
    await sleep(100);
    expect(text.getBoundingClientRect().top).toBe(top);
    letGo();
    await expect.poll(left).toBe(0);
  }
  scroller.end();
});

test('a reading that ends while the text is held lets the view go to the very end afterwards', async () => {
  const { view, onFollowChange, scroller } = await open(20);
  const point = (type: string) =>
    view.querySelector('.messages')?.dispatchEvent(new PointerEvent(type, { isPrimary: true, bubbles: true }));
  scroller.follower.setReading({ id: 'reply', enabled: true, unseen: false });
  await expect.poll(() => onFollowChange.mock.lastCall).toMatchObject([{ following: true }]);
  // The footer grows for the user's answer, and the spoken text stays where it is.
  const footer = view.querySelector('.footer') as HTMLElement;
  footer.innerHTML = '<div class="reply-strip"></div>';
  // The footer is part of the scrolled height too, so 30 pixels more of it leave a view that stays
  // put short of the end.
  footer.style.height = '230px';
  await sleep(50);

  point('pointerdown');
  // Without an id nothing is read any more. This comes while the pointer is down, so the move to
  // the end has to wait for the release and must not be lost.
  scroller.follower.setReading({ enabled: true, unseen: false });
  point('pointerup');
  await expect.poll(() => Math.round(fromBottom(view)), { timeout: 5_000 }).toBe(0);
  scroller.end();
});

test('whoever scrolls a little keeps their lines, and follows the voice again on coming back to it', async () => {
  const { view, deps, onFollowChange, scroller } = await open(2_000);
  const say = (text: string) => {
    const sentence = document.createElement('p');
    sentence.textContent = text;
    sentence.style.marginBottom = '900px';
    view.querySelector('.messages')?.append(sentence);
    return sentence;
  };
  const first = say('High water is at noon.');
  const second = say('Low water is at six.');
  const spoken = vi.spyOn(deps, 'spokenSentence').mockReturnValue(first);
  scroller.follower.setReading({ id: 'reply', enabled: true, unseen: false });
  const isFollowing = () => onFollowChange.mock.lastCall?.[0].following;
  await expect.poll(isFollowing, { timeout: 5_000 }).toBe(true);
  await sleep(800);

  const scroll = async (by: number) => {
    // An event made by a script scrolls nothing, so the position is set as well. The wheel event
    // stands for the reader's hand.
    view.dispatchEvent(new WheelEvent('wheel', { deltaY: by, bubbles: true }));
    // The listener is added before the position changes, so that it can't miss the end. `by` has
    // to move the view, or the event doesn't come and the test hangs.
    const ended = new Promise((resolve) => view.addEventListener('scrollend', resolve, { once: true }));
    view.scrollTop += by;
    await ended;
    await sleep(50);
  };
  await scroll(-40);
  expect(isFollowing()).toBe(false);
  await scroll(40);
  // The 40 pixels back undo the first scroll, but so short a way does not count as a return to the
  // voice.
  expect(isFollowing()).toBe(false);
  // The voice goes on, out of sight.
  spoken.mockReturnValue(second);
  // The second sentence lies 900 pixels and about a line below the first, so this scroll brings it
  // near to where the first stood.
  await scroll(900);
  expect(isFollowing()).toBe(true);
  scroller.end();
});

/** The same conversation with two rows at its top, and above them something that changes its height. */
async function openRows(lastHeight: number) {
  const { view, scroller } = await open(lastHeight);
  const above = document.createElement('div');
  const row = document.createElement('div');
  row.className = 'msg-group';
  row.innerHTML = `<p style="height: 600px">High water is at noon.</p><p>Low water is at six.</p>`;
  // `above` is still empty here, so it pushes the row down only when a test gives it a height.
  view.querySelector('.messages')?.prepend(above, row);
  const scrollTo = async (top: number) => {
    view.dispatchEvent(new WheelEvent('wheel', { deltaY: top - view.scrollTop, bubbles: true }));
    view.scrollTop = top;
    await sleep(50);
  };
  return { view, scroller, above, row, scrollTo };
}

test('what changes above the reader leaves their text where it is', async () => {
  const { view, scroller, above, row, scrollTo } = await openRows(2_000);
  const box = document.createElement('textarea');
  box.value = '\n'.repeat(20);
  view.querySelector('.footer')?.append(box);
  const dock = view.parentElement as HTMLElement;
  dock.className = 'talk-dock';
  // Measured from the dock, since the keyboard moves the dock and the text is to move along with
  // it.
  const topInDock = () => row.getBoundingClientRect().top - dock.getBoundingClientRect().top;
  // 400 is within the row's first text, which is 600 high, so the reader's line is in the row and
  // `above` lies over it.
  await scrollTo(400);
  const top = topInDock();
  const changes: Record<string, () => void> = {
    'more text': () => above.style.setProperty('height', '300px'),
    'less text': () => above.style.setProperty('height', '20px'),
    'the bars fold away': () => view.style.setProperty('padding-top', '108px'),
    'text while dictating, which scrolls the text box': () => {
      box.scrollTop = 50;
      above.style.height = '300px';
    },
    'a keyboard, which moves a docked conversation as a whole': () => {
      dock.style.marginTop = '50px';
      view.style.height = '400px';
    },
  };
  // The changes add up: each starts from what the one before has left, and all are measured
  // against the same place. `above` goes from 0 to 300, to 20 and to 300 again, so the view has to
  // make up for 300, −280 and 280 pixels.
  for (const [what, change] of Object.entries(changes)) {
    change();
    await sleep(50);
    expect(topInDock(), what).toBeCloseTo(top, 0);
  }
  scroller.end();
});

test('an answer stays where it is while its steps fold away, and while its keys come and go', async () => {
  const { scroller, row, scrollTo } = await openRows(2_000);
  const message = row.appendChild(document.createElement('div'));
  const step = '<button style="display: block; height: 30px">Read 12 files</button>';
  message.innerHTML = `<p style="height: 300px">I look at the files.</p>${step}<p>High water is at noon.</p>`;
  await scrollTo(message.querySelector('button')?.offsetTop ?? 0);
  const topOfAnswer = () => message.lastElementChild?.getBoundingClientRect().top ?? 0;
  const top = topOfAnswer();
  // The answer stays the same element while the 300 pixels of text above it go and a new step
  // comes in, all before the browser draws again.
  while (message.childElementCount > 1) message.firstElementChild?.remove();
  message.insertAdjacentHTML('afterbegin', step);
  await sleep(50);
  expect(topOfAnswer()).toBeCloseTo(top, 0);
  // As the voice stops, its text is drawn anew below a key.
  message.innerHTML = `<button style="display: block; height: 90px">Read the rest aloud</button><p>High water is at noon.</p>`;
  await sleep(50);
  // The answer is now another element with the same words, so the old element can't serve to find
  // it. The key above it is 60 pixels higher than the step was.
  expect(topOfAnswer()).toBeCloseTo(top, 0);
  scroller.end();
});

test('whoever reads in the unfolded steps keeps their line as more come, and returns to the answer below them', async () => {
  const { scroller, row, scrollTo } = await openRows(2_000);
  const step = '<button style="display: block; height: 36px">Read 12 files</button>';
  const message = row.appendChild(document.createElement('div'));
  message.dataset.mid = 'm1';
  message.innerHTML = `<p>I look.</p><div class="fold-body">${step.repeat(50)}</div><p>High water is at noon.</p>`;
  const steps = message.querySelector('.fold-body') as HTMLElement;
  // Ten of the fifty steps, 36 pixels each, are then above the reader.
  await scrollTo(steps.offsetTop + 360);
  const { top } = steps.getBoundingClientRect();
  steps.insertAdjacentHTML('beforeend', step);
  await sleep(50);
  expect(steps.getBoundingClientRect().top).toBe(top);
  // The steps are folded then.
  expect(scroller.readerPlace).toMatchObject({ id: 'm1', line: 'I look.'.length });
  expect(Math.abs(scroller.readerPlace?.offset ?? 99)).toBeLessThan(36);
  // The agent has written nothing below them yet.
  steps.nextElementSibling?.remove();
  // With no text after the steps, position 7 would be past the end, so the place is the last
  // letter before them, at 6.
  expect(scroller.readerPlace).toMatchObject({ id: 'm1', line: 'I look.'.length - 1 });
  scroller.end();
});

test('nothing moves an iPhone’s page while it gives way past its top', async () => {
  const { view, scroller, scrollTo } = await openRows(2_000);
  await scrollTo(30);
  await scrollTo(0);
  const moved = vi.spyOn(view, 'scroll');
  // A script can't scroll above 0, so a property that says −40 covers the real one, and the
  // children are moved down by 40 to match.
  Object.defineProperty(view, 'scrollTop', { configurable: true, value: -40 });
  for (const child of view.children) (child as HTMLElement).style.translate = '0 40px';
  view.dispatchEvent(new Event('scroll'));
  expect(moved).not.toHaveBeenCalled();
  scroller.end();
});

test('a conversation that becomes too short for its position takes nobody to its end', async () => {
  const { scroller, above, row, scrollTo } = await openRows(20);
  above.style.height = '3000px';
  await sleep(50);
  // This is 300 pixels into the row. Once `above` is 2900 lower, the same line is at 400, while
  // 3300 is past the end, where the browser would stop the view.
  await scrollTo(3_300);
  const { top } = row.getBoundingClientRect();
  above.style.height = '100px';
  await sleep(50);
  expect(row.getBoundingClientRect().top).toBeCloseTo(top, 0);
  scroller.end();
});

test('who leaves before the place they come back to is loaded comes back to it the next time', async () => {
  const { view, scroller } = await open(20);
  const place = { id: 'm7', line: 12, offset: -4 };
  scroller.toMessage({ id: '', place, n: 1 });
  // No message `m7` is loaded, so the place can't be shown yet. It still counts as the reader's,
  // or leaving now would lose it.
  expect(scroller.readerPlace).toEqual(place);
  view.dispatchEvent(new WheelEvent('wheel', { deltaY: -300, bubbles: true }));
  view.scrollTop -= 300;
  await sleep(50);
  // A scroll by hand gives up the wait, and the place is no longer the one that was asked for.
  expect(scroller.readerPlace).not.toEqual(place);
  scroller.end();
});
