/*
 * Checks that a touch on a row that has just moved is ignored, and that it counts again after a
 * while.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { ignoreTouchesOnMovedKeys } from '~/shell/gestures/movedKeys';
import { render } from '~/shell/ui/render';
import { PeopleFoundList } from './PeopleFoundList';

const person = (id: number, name: string) => ({ id, name, photo: null, phones: [] });
const [ann, anna, hanna] = [person(1, 'Ann'), person(2, 'Anna'), person(3, 'Hanna')];

test('a touch never picks a person whom a late answer has put under the finger', async () => {
  onTestFinished(ignoreTouchesOnMovedKeys());
  const onPick = vi.fn();
  const redraw = await render(<PeopleFoundList found={[ann, anna]} onPick={onPick} />);
  // Measured before the redraw, while Anna has the second row. Afterwards Hanna is at this point.
  const { x, y } = document.querySelectorAll('button')[1]?.getBoundingClientRect() ?? new DOMRect();
  const at = { bubbles: true, cancelable: true, clientX: x + 5, clientY: y + 5, isPrimary: true, pointerType: 'touch' };
  const touch = () => {
    // Looks up the element anew for each event, as a finger would hit whatever is there now.
    for (const type of ['pointerdown', 'pointerup', 'click'])
      document.elementFromPoint(x + 5, y + 5)?.dispatchEvent(new PointerEvent(type, { ...at, detail: 1 }));
  };
  await redraw(<PeopleFoundList found={[ann, hanna, anna]} onPick={onPick} />);
  touch();
  expect(onPick.mock.calls).toEqual([]);
  // The same touch must work once the list has been still, so the guard can't just block
  // everything.
  await new Promise((done) => setTimeout(done, 600));
  touch();
  expect(onPick.mock.calls).toEqual([[hanna]]);
});
