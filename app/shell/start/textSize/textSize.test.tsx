/*
 * Exercises the text size through its visible results, the `--text-size` property on the root
 * element and the two storage keys. The boot script, the setter and the pinch watcher all end in
 * that property, which clearing the storage does not reset.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { currentTextSize, setTextSize, stepTextSize, textSizeEvent } from './textSize';
import { textSizeBootScript } from './textSizes';
import { watchPinch } from './usePinchTextSize';

const { style } = document.documentElement;
const shown = () => style.getPropertyValue('--text-size');
const stored = () => [localStorage.getItem('mivora.chat.textSize'), localStorage.getItem('mivora.chat.textSize2')];

beforeEach(() => localStorage.clear());
afterEach(() => style.removeProperty('--text-size'));

test.each([
  ['small', '17px', 'large'],
  ['larger', '21px', 'largest'],
  ['normal', '13px', 'small'],
])('the legacy text size “%s” applies from the first paint and is migrated once', (old, px, id) => {
  localStorage.setItem('mivora.chat.textSize', old);
  // Runs the script's text as a page would. It only reads the old key; 'normal' is not in the
  // legacy table and so gives small, 13px. The move to the new key waits for `currentTextSize`.
  new Function(textSizeBootScript)();
  expect([shown(), ...stored()]).toEqual([px, old, null]);
  expect(currentTextSize()).toBe(id);
  expect(stored()).toEqual([null, id]);
});

test('the scale is clamped at both ends, and the default size is not stored', () => {
  const heard = vi.fn();
  window.addEventListener(textSizeEvent, heard);
  setTextSize('max');
  // 'max' is the last entry, so the step changes nothing and sends no second event.
  expect([stepTextSize(1), shown(), heard.mock.calls.length]).toEqual(['max', '25px', 1]);
  setTextSize('small');
  // From index 2, three steps down give -1, which is clamped to 0.
  expect(stepTextSize(-3)).toBe('smallest');
  setTextSize('default');
  expect([shown(), ...stored()]).toEqual(['15px', null, null]);
  window.removeEventListener(textSizeEvent, heard);
});

test('pinching steps through the sizes, except on elements with their own pinch', () => {
  const stop = watchPinch();
  const map = document.body.appendChild(document.createElement('div'));
  const touch = (type: string, spread: number, target: Element) => {
    const touches = [0, spread].map((clientX, identifier) => new Touch({ identifier, target, clientX }));
    target.dispatchEvent(new TouchEvent(type, { touches, bubbles: true, cancelable: true, composed: true }));
  };
  const pinch = (from: number, to: number, target: Element = document.body) => {
    touch('touchstart', from, target);
    for (let spread = from; spread !== to; spread += Math.sign(to - from)) touch('touchmove', spread, target);
    touch('touchmove', to, target);
    return currentTextSize();
  };
  // Steps fall at spreads 125 and 157, each at least 1.25 times the last starting distance:
  // default, large, larger.
  expect(pinch(100, 160)).toBe('larger');
  expect(pinch(160, 100)).toBe('default');
  map.dataset.ownPinch = '';
  const inside = map.attachShadow({ mode: 'open' }).appendChild(document.createElement('p'));
  expect(pinch(100, 160, inside)).toBe('default');
  stop();
});
