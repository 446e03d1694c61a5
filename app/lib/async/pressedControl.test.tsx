/*
 * Clicks an element in a page built from markup and checks, while the event is still being
 * handled, that `pressedControl` gives the same name and part for each row.
 */
import { expect, test } from 'vitest';
import { pressedControl } from './pressedControl';

test.each([
  ['a switch by its label', '<span id="l">Read aloud</span><input id="x" type="checkbox" aria-labelledby="l l-hint">'],
  ['a choice by its setting', '<fieldset><legend>Read aloud</legend><label>Never<input id="x" type="radio"></label>'],
  ['an answer by what was asked', '<div data-choices aria-label="Read aloud"><button id="x">Never</button></div>'],
  ['a ticked key without its tick', '<button id="x"><div>✓</div><div>Read aloud</div></button>'],
  ['a person without their initials', '<button id="x"><div aria-hidden="true">RA</div><div>Read aloud</div></button>'],
  ['a key by its first line', '<button><b id="x">Read aloud</b><div>In this thread</div></button>'],
  ['a setting without its colon', '<label>Read aloud :<input id="x" type="checkbox"></label>'],
  [
    'a key that has gone by its first text',
    '<button id="x" onclick="this.parentNode.remove()"><i aria-hidden="true">RA</i> <b>Read aloud</b><span>In this thread</span></button>',
  ],
  ['a form by the key that sends it', '<form><input><button id="x">Read aloud</button></form>'],
])('what the user presses is named: %s', (_, html) => {
  document.body.innerHTML = `<h1>Page</h1><section aria-labelledby="t"><h2 id="t">Voice</h2>${html}</section>`;
  const found: unknown[] = [];
  const isForm = html.startsWith('<form');
  // On the body, the listener runs after the button's own `onclick`, so a key that removes itself
  // is already detached when its name is read. A form is caught at `submit`, where the name has to
  // come from the event's submitter.
  document.body.addEventListener(
    isForm ? 'submit' : 'click',
    (event) => {
      event.preventDefault();
      found.push(pressedControl());
    },
    { once: true },
  );
  document.getElementById('x')?.click();
  expect(found).toEqual([{ name: 'Read aloud', part: 'Voice' }]);
  // `window.event` is set only during dispatch, so afterwards there is no target and both texts
  // are empty.
  expect(pressedControl()).toEqual({ name: '', part: '' });
  document.body.innerHTML = '';
});
