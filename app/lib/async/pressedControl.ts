import { clip, withoutEnd } from '~/lib/text';

const longestName = 60;
const controls = 'button, select, input, [role="button"]';
/** Enter in one of these does what no control says. */
const textFields = 'input:not([type="checkbox"], [type="radio"], [type="range"])';
/** One of several values of a setting, which has a name of its own. */
const choices = 'input[type="radio"], [role="radio"], [role="menuitemradio"], [data-choices] > *';
const groups = 'fieldset, [role="radiogroup"], [data-choices]';

/**
 * The first line of an element that can be a name: not a tick, nor initials in place of a picture. One that the press has
 * removed has no lines any more, so that is its first text.
 */
function firstLine(element: HTMLElement): string | undefined {
  const unread = [...element.querySelectorAll('[aria-hidden="true"]')].map(({ textContent }) => textContent);
  const isName = (text: string) => /[\p{L}\p{N}]/u.test(text) && !unread.includes(text.trim());
  // biome-ignore lint/performance/useDomNodeTextContent: a hint may follow on a line of its own
  if (element.isConnected) return element.innerText.split('\n').find(isName)?.trim();
  const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) if (isName(texts.currentNode.nodeValue ?? '')) break;
  return texts.currentNode.nodeValue?.trim();
}

/** The name that a screen reader would say, without the colon before a value. */
function nameOf(element: Element | null | undefined): string {
  if (!element) return '';
  const labelId = element.getAttribute('aria-labelledby')?.split(' ')[0];
  const label = labelId ? document.getElementById(labelId) : (element as HTMLInputElement).labels?.[0];
  const shown = label ?? element.querySelector(':scope > legend') ?? element;
  if (element.ariaLabel || !(shown instanceof HTMLElement)) return clip(element.ariaLabel ?? '', longestName);
  return clip(withoutEnd(firstLine(shown) ?? '', ':： \u00a0'), longestName);
}

/** What the user is pressing or choosing right now, and the titled part of the page that it stands in. */
export function pressedControl(): { name: string; part: string } {
  const { event } = window;
  const target = event instanceof SubmitEvent ? event.submitter : event?.target;
  if (!(target instanceof Element)) return { name: '', part: '' };
  const control = target.closest(controls);
  const isTyped = event?.type === 'keydown' && control?.matches(textFields);
  const group = control?.matches(choices) ? control.closest(groups) : null;
  const part = target.closest('[role="dialog"], section[aria-labelledby], section[aria-label]');
  return { name: isTyped ? '' : nameOf(group ?? control), part: nameOf(part) };
}
