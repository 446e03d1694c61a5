/*
 * Checks in a real browser where the focus lands after the control that had it is removed, redrawn
 * or covered, and which key presses may then act on its new place. Tracking starts once for the
 * whole module. Each test writes markup into one shared page and queues changes, and each click
 * that reaches the page, also one made by Enter, runs the next of them. The results are compared
 * as short texts such as "C Read", so row and key names in the markup matter.
 */
import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { returnFocusFrom, trackFocus } from './trackFocus';

const key = (name: string, look = '') => `<button class="${look}">${name}</button>`;
const row = (name: string, keys = key('Open') + key('Delete', 'danger')) => `<li data-name="${name}">${keys}</li>`;
const form = `<form>${key('Cancel')}${key('Save')}</form>`;

const page = document.body.appendChild(document.createElement('main'));
const find = (selector: string) => page.querySelector<HTMLElement>(selector);
const button = (name: string, box: ParentNode = page) =>
  [...box.querySelectorAll<HTMLElement>('a, button')].find(({ textContent }) => textContent === name);
/**
 * Like `draw`, returns a function, so that it can wait in a queue. The row is looked up when that
 * runs, and nothing happens if it has gone by then.
 */
const remove = (name: string) => () => find(`[data-name="${name}"]`)?.remove();
const draw = (name: string, keys: string) => () => {
  const box = find(`[data-name="${name}"]`);
  if (box) box.innerHTML = keys;
};
/** As a form does with `autoFocus`. */
const drawForm = () => {
  // This removes the key that was just pressed. With Cancel focused instead, the next Enter clicks
  // inside the page again and runs the next change.
  draw('B', form)();
  button('Cancel')?.focus();
};

trackFocus();
// The tracking stays on between tests, so only the page and the mocks are reset, among them a
// faked clock.
afterEach(() => {
  vi.restoreAllMocks();
  page.onclick = null;
  page.replaceChildren();
});

/** What has the focus, after its row. What is no control is named by its tag. */
function focused(): string {
  const at = document.activeElement;
  if (!at || at === document.body) return 'nothing';
  const name = at.matches('a, button') ? at.textContent : `<${at.localName}>`;
  // Outside a list there is no row name, and the filter drops it: "B Delete" in row B, but "Link
  // D" in a message.
  return [at.closest<HTMLElement>('li')?.dataset.name, name].filter(Boolean).join(' ');
}

/** Each press makes the next change. */
function show(html: string, changes: (() => void)[]): void {
  page.innerHTML = html;
  // Takes the change out of the caller's array. Clicks after the last one do nothing.
  page.onclick = () => changes.shift()?.();
}

const rows = `<ul>${row('A')}${row('B')}${row('C')}</ul>`;
/**
 * Matches the exact markup that `key` makes. If that changes, nothing is replaced here, and the
 * rows keep their Open keys.
 */
const toDos = rows.replaceAll(key('Open'), '<button role="checkbox" aria-checked="false">Done</button>');
const links = ['A', 'B', 'C'].map((name) => row(name, `<a href="#${name}">Read</a>`)).join('');
/**
 * Puts every row into a list and a section of its own. When B's section goes, no neighbour is left
 * in the same list, and C must be found across a paragraph.
 */
const days = toDos.replaceAll(/<li.*?<\/li>/g, (day) => `<section><ul>${day}</ul></section><p>A free day</p>`);
const removeDay = () => find('[data-name="B"]')?.closest('section')?.remove();
/**
 * The moved row is a new element in another list, with the same name and link. Keeping a reference
 * to the old one would not find it.
 */
const moveUp = () => {
  remove('B')();
  find('ul')?.insertAdjacentHTML('beforebegin', `<ol>${row('B', '<a href="#B">Read</a>')}</ol>`);
};

/**
 * `relatedTarget` is null when the focus goes nowhere. Stopped at the window while capturing, such
 * an event reaches no listener further down, while a move to another control passes.
 */
const stopIfLost = (event: FocusEvent) => event.relatedTarget ?? event.stopPropagation();

describe.each(['Chromium', 'a browser that sends no event for what is removed'])('in %s', (browser) => {
  beforeAll(() => {
    if (browser !== 'Chromium') window.addEventListener('focusout', stopIfLost, true);
  });
  afterAll(() => window.removeEventListener('focusout', stopIfLost, true));

  // Built anew for each round, since the presses use up the arrays of changes.
  test.each<[what: string, html: string, from: string, changes: (() => void)[], then: string]>([
    ['a row that goes is followed by the next one', rows, 'B Delete', [remove('B')], 'C <li>'],
    ['after the last row comes the one before', rows, 'C Delete', [remove('C')], 'B <li>'],
    ['a row is gone once its deletion was confirmed', rows, 'B Delete', [drawForm, remove('B')], 'C <li>'],
    ['a tick is followed by the next one', toDos, 'B Done', [remove('B')], 'C Done'],
    ['so is the only one of a section that goes with it', days, 'B Done', [removeDay], 'C Done'],
    ['a link is followed by the next one', `<ul>${links}</ul>`, 'B Read', [remove('B')], 'C Read'],
    ['a row that moves keeps it', `<ul>${links}</ul>`, 'B Read', [moveUp], 'B Read'],
    ['a key that is drawn anew has it again', rows, 'B Open', [draw('B', key('Pin') + key('Open'))], 'B Open'],
    [
      'a form in a row leaves it to the row',
      rows,
      'B Delete',
      [drawForm, draw('B', key('Open') + key('Delete', 'danger'))],
      'B <li>',
    ],
    ['so does its next step', rows, 'B Open', [drawForm, draw('B', `<p>${key('Copy')}</p>`)], 'B <li>'],
    ['never a key that does something else', rows, 'B Open', [draw('B', key('Stop'))], 'B <li>'],
  ])('%s', async (_, html, from, changes, then) => {
    // Read before the first press, because the queue shrinks with each one.
    const presses = changes.length;
    show(html, changes);
    const name = from.split(' ');
    // "B Delete" is looked up inside row B, as all rows have keys of the same names.
    button(name.at(-1) ?? '', (name[1] && find(`[data-name="${name[0]}"]`)) || page)?.focus();
    for (let press = 0; press < presses; press += 1) await userEvent.keyboard('{Enter}');
    await expect.poll(focused).toBe(then);
  });
});

test('after a pointer, or while the user types, the focus stays off all keys', async () => {
  show(rows, [remove('B')]);
  await userEvent.click(button('Open', find('[data-name="B"]') ?? page) ?? page);
  await Promise.resolve();
  expect(focused()).toBe('nothing');

  // The last press is a letter here, not Enter, and Send is left as a key that could wrongly get
  // the focus.
  show(`<p data-name="B"><input /></p>${key('Send')}`, []);
  find('input')?.focus();
  await userEvent.keyboard('Hel');
  remove('B')();
  await Promise.resolve();
  expect(focused()).toBe('nothing');
});

test.each(['<button>Delete</button>', '<a href="#B">Read</a>', '<input value="B" />'])(
  'a held Enter does not press what has the focus next: %s',
  async (next) => {
    // Repeated presses would click the button or the link, but submit the form from the input, so
    // the form listens for both, and for the key itself.
    const pressed = vi.fn((event: Event) => event.preventDefault());
    const open = () => {
      page.innerHTML = `<form>${next}</form>`;
      for (const type of ['click', 'submit', 'keydown']) find('form')?.addEventListener(type, pressed);
      find('form > *')?.focus();
    };
    show(key('Open'), [open]);
    button('Open')?.focus();
    // Five keydowns without a release in between: the first opens the form, the other four meet
    // the new control.
    await userEvent.keyboard('{Enter>5/}');
    expect(document.activeElement?.parentElement).toBe(find('form'));
    expect(pressed).not.toHaveBeenCalled();
  },
);

test.each(['dialog', 'status'])(
  'Enter pressed twice on a key of a %s does not press the row that has the focus once that has closed',
  async (role) => {
    const opened = vi.fn((event: Event) => event.preventDefault());
    show(`<ul>${links}</ul>`, []);
    const opener = button('Read', find('[data-name="B"]') ?? page);
    opener?.addEventListener('click', opened);
    opener?.focus();
    const menu = document.createElement('div');
    menu.role = role;
    menu.innerHTML = key('Pin');
    menu.onclick = () => menu.remove();
    page.append(menu);
    // Called while the opener still has the focus, and before a key of the menu takes it.
    returnFocusFrom(menu);
    button('Pin')?.focus();
    await userEvent.keyboard('{Enter}{Enter}');
    expect(focused()).toBe('B Read');
    expect(opened).not.toHaveBeenCalled();
    // After this pause, Enter counts as a new press and must open the link, exactly once.
    await new Promise((done) => setTimeout(done, 500));
    await userEvent.keyboard('{Enter}');
    expect(opened).toHaveBeenCalledOnce();
  },
);

test('Enter presses the same key again, in sight or not, but any other comes into sight first', async () => {
  show(`${key('Open')}<p style="height: 3000px"></p>${key('Read aloud')}`, []);
  // Each press scrolls back to the top, which puts the key, 3000px further down, out of sight
  // before the second Enter.
  const pressed = vi.fn(() => scrollTo(0, 0));
  page.onclick = pressed;
  const readAloud = button('Read aloud');
  readAloud?.focus();
  await userEvent.keyboard('{Enter}{Enter}');
  expect([pressed.mock.calls.length, scrollY]).toEqual([2, 0]);
  // Shift in between ends the repetition. This Enter only brings the key into sight, so the count
  // stays at 2.
  await userEvent.keyboard('{Shift}{Enter}');
  expect(pressed).toHaveBeenCalledTimes(2);
  expect(readAloud?.getBoundingClientRect().top).toBeLessThan(innerHeight);
});

test('after an answer, Tab goes on from what is in view by then, unless the user has chosen a message', async () => {
  const message = (name: string) =>
    `<div class="msg" style="height: 300px">${name}<a href="#${name}">Link ${name}</a></div>`;
  const question = `<section tabindex="-1">${key('Yes')}</section>`;
  const style = 'height: 300px; overflow: auto';
  show(`<div class="viewport" style="${style}">${message('A')}${question}</div>`, [() => find('section')?.remove()]);
  const reply = () => {
    const view = find('.viewport');
    // Each message is as high as the viewport, so after scrolling to the end only D shows, while
    // the focus is still on A.
    view?.insertAdjacentHTML('beforeend', message('B') + message('C').repeat(3) + message('D'));
    view?.scrollTo(0, view.scrollHeight);
  };
  button('Yes')?.focus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => document.activeElement).toBe(find('.msg'));
  reply();
  await userEvent.keyboard('{Tab}');
  expect(focused()).toBe('Link D');

  find('.msg')?.focus();
  find('.viewport')?.scrollTo(0, 9_999);
  await userEvent.keyboard('{Tab}');
  expect(focused()).toBe('Link A');
});

test('when somebody else removes a row, Enter must not open the next one', async () => {
  show(`<ul>${links}</ul>`, []);
  button('Read', find('[data-name="B"]') ?? page)?.focus();
  await userEvent.keyboard('{Shift}');
  // Only the next reading of the clock is a minute late, so the spy is set right before the
  // removal. The last press then seems long past, and the focus goes to row C itself, not to its
  // link as after Enter.
  vi.spyOn(performance, 'now').mockReturnValueOnce(performance.now() + 60_000);
  remove('B')();
  await expect.poll(focused).toBe('C <li>');
});
