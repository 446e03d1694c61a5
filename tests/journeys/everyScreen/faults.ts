import type { Page } from 'playwright';
import type { Change } from '../../server/http/fields';
import { en } from '../../texts';

/** Each check returns what is wrong with the screen as it is now, in words. */
export type Check = (page: Page) => Promise<string[]>;

const loadingLine = /\b(Loading|Searching|Checking|Getting)\b.*…/g;
const rawValue = /\bundefined\b|\bNaN\b|\[object \w+\]|\{[a-z]\w*\}/g;

/** Takes the words that the checks look for out of a sample's text, so that only the app can be their source. */
export const withoutFaultWords: Change = (value) =>
  typeof value === 'string' ? value.replace(loadingLine, 'words').replace(rawValue, 'word') : value;

const shownText = (page: Page) => page.innerText('body');

/** The screen threw while rendering, or shows nothing but its header. */
export const brokenOrBlank: Check = async (page) => {
  const text = await shownText(page);
  if (text.includes(en['page.failed'])) return ['the error page shows'];
  const headers = await page.locator('header.bar').allInnerTexts();
  const rest = headers.reduce((all, header) => all.replace(header, ''), text);
  return rest.trim() ? [] : ['blank'];
};

export const stillLoading: Check = async (page) => {
  const lines = (await shownText(page)).match(loadingLine) ?? [];
  const busy = await page.locator('.load-state .spinner, [aria-busy="true"]').filter({ visible: true }).count();
  return busy > 0 ? [...lines, 'a spinner still shows'] : lines;
};

/** Text keys, unfilled placeholders and values that were never meant to be read, in texts and in labels. */
export const rawTexts: Check = async (page) => {
  const labels = await page.evaluate(() =>
    [...document.querySelectorAll('[aria-label], [title], [placeholder]')].flatMap((element) =>
      ['aria-label', 'title', 'placeholder'].map((name) => element.getAttribute(name) ?? ''),
    ),
  );
  const text = [await shownText(page), ...labels].join('\n');
  const keys = text.match(/\b\w+(\.\w+)+/g)?.filter((word) => word in en) ?? [];
  const values = [...text.matchAll(rawValue)].map(({ index }) => text.slice(Math.max(0, index - 30), index + 40));
  return [...keys, ...values].map((found) => `raw text: ${found}`);
};

/** Whatever sticks out of the window, unless it lies in a strip that scrolls sideways or a box that cuts it. */
export const tooWide: Check = (page) =>
  page.evaluate(() => {
    const width = document.documentElement.clientWidth;
    const isContained = ({ parentElement: parent }: Element): boolean => {
      if (!parent || parent === document.body) return false;
      const isPageSized = parent.clientHeight > innerHeight * 0.7 && parent.clientWidth > width * 0.9;
      return (!isPageSized && getComputedStyle(parent).overflowX !== 'visible') || isContained(parent);
    };
    const sticksOut = (element: Element) => {
      const { left, right } = element.getBoundingClientRect();
      return right > width + 1 && left < width && element.checkVisibility({ visibilityProperty: true });
    };
    const widest = [...document.body.querySelectorAll('*')].find((one) => sticksOut(one) && !isContained(one));
    if (widest) return [`wider than the window: ${widest.outerHTML.slice(0, 160)}`];
    return document.documentElement.scrollWidth > width ? ['the page scrolls sideways'] : [];
  });

/** Boxes to write in whose letters are so small that Safari on a phone zooms into them, and stays there. */
export const smallLetters: Check = (page) =>
  page.evaluate(() =>
    [...document.querySelectorAll('input:not([type=checkbox], [type=radio], [type=range]), select, textarea')]
      .filter((box) => box.checkVisibility() && Number.parseFloat(getComputedStyle(box).fontSize) < 16)
      .map((box) => `small letters: ${box.outerHTML.slice(0, 160)}`),
  );

/** Whatever looks or acts pressable but that neither Tab nor the arrow keys of its group can reach. */
export const outOfKeyboardReach: Check = (page) =>
  page.evaluate(() => {
    const controls = 'a, button, input, select, textarea, summary, [role=button], [role=link], [role=slider]';
    const focusable = `${controls}, [tabindex]`;
    const takesFocus = (element: Element | null) => element instanceof HTMLElement && element.tabIndex >= 0;
    const holdsTabStop = (element: Element | null) =>
      [...(element?.querySelectorAll(focusable) ?? [])].some(takesFocus);
    const hasHandCursor = (element: Element | null) => element && getComputedStyle(element).cursor === 'pointer';
    const isPressable = (element: Element) =>
      element.matches(controls) || (hasHandCursor(element) && !hasHandCursor(element.parentElement));
    const isReachable = (element: Element) =>
      takesFocus(element) ||
      element.matches('[aria-disabled=true], :has(> [aria-disabled=true])') ||
      holdsTabStop(element) ||
      takesFocus(element.parentElement?.closest(controls) ?? null) ||
      (element instanceof HTMLLabelElement && takesFocus(element.control)) ||
      holdsTabStop(element.closest('[role=tablist], [role=radiogroup], [role=toolbar], [role=menu]'));
    return [...document.body.querySelectorAll('*')]
      .filter((element) => element.checkVisibility({ visibilityProperty: true }) && isPressable(element))
      .filter((element) => !element.closest('[inert], [aria-hidden=true], :disabled') && !isReachable(element))
      .slice(0, 3)
      .map((element) => `out of the keyboard’s reach: ${element.outerHTML.slice(0, 160)}`);
  });

/** What `hostileTexts` put into the answers has run, or would run when pressed. */
export const scriptsFromOutside: Check = (page) =>
  page.evaluate(() => [
    ...('scriptRan' in window ? ['a script from an answer has run'] : []),
    ...[...document.querySelectorAll('[onerror], [href^="javascript:"], iframe[src^="javascript:"]')].map(
      (element) => `a script from an answer is in the page: ${element.outerHTML.slice(0, 160)}`,
    ),
  ]);

/** The lines on screen but for notices, which go by themselves. Numbers are left out, as ages and positions go on counting. */
export async function shownLines(page: Page): Promise<string[]> {
  const text = (await page.innerText('body')).replace(/just now|\d+ \w+ ago/g, 'ago');
  const lines = text.replace(/\d+/g, '0').split('\n');
  const isNotice = (line: string) => line.startsWith(en['notice.needsYou']);
  return [...new Set(lines.map((line) => line.trim()).filter((line) => line && !isNotice(line)))];
}
