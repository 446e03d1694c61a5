/*
 * Renders a corner key over several controls and checks which of them make it move. Two rounds
 * call `dodgeSoon` and wait: the first offers only controls that do not count, the second adds one
 * that does. `stopDodging` then undoes the move.
 */
import { expect, test } from 'vitest';
import { render } from '~/shell/ui/render';
import { dodgeSoon, stopDodging } from './dodgeWindow';
import '~/shell/bars/bars.css';
import './corners.css';

/**
 * Must outlast the 80 ms that `dodgeSoon` waits before it measures.
 */
const settled = () => new Promise((done) => setTimeout(done, 120));

test('a corner key moves off controls that cannot be scrolled away', async () => {
  // Neither button counts: the first scrolls away with its box, and the second reaches the
  // window's right edge only with the part that its 100 px box hides.
  const list = (
    <>
      <div style={{ height: 400, overflow: 'auto' }}>
        <div style={{ height: 2_000 }}>
          <button type="button" style={{ position: 'absolute', right: 8, top: 56, width: 40, height: 40 }}>
            Beneath
          </button>
        </div>
      </div>
      <div style={{ position: 'fixed', right: 60, top: 56, width: 100, height: 40, overflow: 'hidden' }}>
        <button type="button" style={{ width: 200, height: 40 }}>
          Cut off
        </button>
      </div>
      <div className="bars-corner bars-corner-top">
        <button type="button" className="bars-back">
          ×
        </button>
      </div>
    </>
  );
  const key = () => document.querySelector('.bars-corner') as HTMLElement;
  const rerender = await render(list);
  dodgeSoon();
  await settled();
  expect(key().dataset.dodge).toBeUndefined();

  await rerender(
    <>
      {list}
      <button type="button" style={{ position: 'fixed', right: 8, top: 56, width: 40, height: 40 }}>
        In a bar
      </button>
    </>,
  );
  dodgeSoon();
  await settled();
  expect(key().dataset.dodge).toBe('-32');
  expect(key().getBoundingClientRect().top).toBe(24);
  // Resets the keys synchronously, so no wait is needed here.
  stopDodging();
  expect(key().getBoundingClientRect().top).toBe(56);
});
