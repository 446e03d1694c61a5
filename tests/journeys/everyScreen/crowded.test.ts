/*
 * Feeds small HTML samples to the geometry check `crowded`, some with a fault and some that only
 * look like one. All samples share one page, each in its own section, and the page is measured
 * once. The sorted findings must equal the expected messages, so a missed fault fails the test
 * just as a false alarm does.
 */
import { expect, test } from 'vitest';
import { openApp } from '../driver';
import { crowded } from './crowded';

/** Each line is a fault and what the check says about it, or something harmless and nothing. */
const samples: [html: string, fault?: string][] = [
  [
    '<button style="width: 100px">Save</button><button style="width: 100px; margin-left: -20px">Send</button>',
    '“Save” and “Send” overlap',
  ],
  ['<button class="row">Row</button><button style="margin-left: -120px">In it</button>'],
  ['<button>Buried</button><p class="over" style="width: 100%">A tip</p>', '“A tip” lies over “Buried”'],
  ['<button style="height: 20px">Flat</button>', '“Flat” is only 100 × 20 px'],
  ['<button class="wide-edge" style="height: 20px">Wider</button>'],
  ['<p>Read <a href="/">the notes</a> first.</p>'],
  ['<p>Below</p><p class="over">Above</p>', '“Below” and “Above” are printed over each other'],
  ['<p>Below</p><p class="over" style="background: white">Above</p>'],
  [
    '<p>Half read</p><button class="over" style="background: white; left: 20px">Top</button>',
    '“Top” hides a part of “Half read”',
  ],
  [
    '<p class="line" style="overflow: hidden">A line that ends too early</p>',
    '“A line that ends too early” is cut off by “A line that ends too early”',
  ],
  ['<p class="line" style="overflow: hidden; text-overflow: ellipsis">A line that ends too early</p>'],
  ['<p class="line" style="overflow: auto">A line that ends too early</p>'],
  ['<input placeholder="Where should it go to?" style="width: 80px">', 'the hint “Where should it go to?” is cut off'],
  ['<p style="width: 60px; overflow-wrap: anywhere">Notifications</p>', '“Notifications” is broken in two'],
];

/**
 * Each section is positioned, so an `.over` element lands on its own sample and not on the first
 * one. The edge of `.wide-edge` adds 10 px above and below: a button 20 px high takes taps over 20
 * + 10 + 10 = 40 px.
 */
const style = `
  body { margin: 0; font: 16px/24px sans-serif; }
  section { position: relative; height: 60px; }
  p { margin: 0; }
  button { box-sizing: border-box; width: 100px; height: 40px; padding: 0; border: 0; }
  .row { width: 300px; }
  .over { position: absolute; top: 0; }
  .line { width: 100px; white-space: nowrap; }
  .wide-edge { position: relative; margin: 10px; }
  .wide-edge::after { content: ''; position: absolute; inset: -10px 0; }`;

test('the check of the geometry finds each kind of fault, and nothing else', async () => {
  // The check asks for 40 px where the pointer is coarse, and for 24 px otherwise.
  const page = await openApp('about:blank', { hasTouch: true });
  await page.setContent(`<style>${style}</style>${samples.map(([html]) => `<section>${html}</section>`).join('')}`);
  // Findings come grouped by kind, not in the order of the samples, hence the sorting.
  // “Notifications” is reported only as long as the app's own texts contain that word.
  expect((await crowded(page)).toSorted()).toEqual(samples.flatMap(([, fault]) => fault ?? []).toSorted());
});
