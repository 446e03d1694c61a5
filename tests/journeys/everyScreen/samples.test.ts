/*
 * Walks the screens in four set-ups and expects no faults: a small phone, German in the largest
 * letters, a phone on its side with a notch, and a computer without newer browser features. Each
 * test prepares its server or page first, then has `faultsEverywhere` check the plain screens and
 * those with an overlay open. What is stored or added as an init script works only from the next
 * load, so `walk.load` has to follow it.
 */
import { expect, test } from 'vitest';
import { textSizeKey } from '~/shell/start/textSize/textSizes';
import { language } from '../../server/subjects/settings/language';
import { violations } from '../axe';
import { crowded } from './crowded';
import { brokenOrBlank, type Check, outOfKeyboardReach, rawTexts, smallLetters, stillLoading, tooWide } from './faults';
import { startStillServer, Walk, walkTimeout } from './Walk';

/** Runs in the page. Takes away what older browsers don't have. */
function removeNewFeatures(): void {
  const features: [object, ...string[]][] = [
    [AbortSignal, 'any'],
    [URL, 'canParse'],
    [Response, 'json'],
    [Intl, 'Segmenter'],
    [Element.prototype, 'checkVisibility'],
    [HTMLElement.prototype, 'showPopover'],
    [Array.prototype, 'toSorted', 'toReversed', 'toSpliced', 'with'],
  ];
  // `Reflect.deleteProperty` answers false where a plain `delete` could throw, so a feature that
  // can't be removed doesn't stop the rest.
  for (const [owner, ...names] of features) for (const name of names) Reflect.deleteProperty(owner, name);
}

/** Runs in the page. Gives it the styles that only Safari on a phone takes. */
function applyPhoneStyles(): void {
  const apply = (rules: CSSRuleList, parent: CSSStyleSheet | CSSGroupingRule) => {
    // The rules are copied first, because the list is live and would otherwise also bring up those
    // inserted on the way.
    for (const [at, rule] of [...rules].entries()) {
      if (rule instanceof CSSSupportsRule && rule.conditionText.includes('-webkit-touch-callout')) {
        // Taken out of their condition, the rules apply in a browser that fails it. They go in
        // behind it, so they win over equally specific rules before it.
        for (const { cssText } of rule.cssRules) parent.insertRule(cssText, at + 1);
      } else if (rule instanceof CSSGroupingRule) apply(rule.cssRules, rule);
    }
  };
  for (const sheet of document.styleSheets) apply(sheet.cssRules, sheet);
}

/** The menu, a sheet and a popover, each by its screen and the test id of its key. */
const overlays = [
  ['/t/release', 'menu-key'],
  ['/t/front-page', 'reply-react'],
  ['/t/tide-api', 'reply-more'],
] as const;

async function faultsEverywhere(walk: Walk, checks: Check[]): Promise<string[]> {
  const faults = await walk.faults(checks);
  for (const [address, key] of overlays) {
    await walk.to(address);
    await walk.press(key);
    // The label, such as `/t/release, menu-key`, keeps an overlay apart from its plain screen.
    faults.push(...(await walk.lastingFaults(`${address}, ${key}`, checks)));
    await walk.page.keyboard.press('Escape');
  }
  return faults;
}

test('every screen fits a small phone, reads well and works without a pointer', walkTimeout, async () => {
  const server = await startStillServer();
  const walk = await Walk.start(server);
  // These rules live in the loaded document only and would be gone after a full reload.
  await walk.page.evaluate(applyPhoneStyles);
  const checks = [
    stillLoading,
    brokenOrBlank,
    rawTexts,
    tooWide,
    crowded,
    smallLetters,
    outOfKeyboardReach,
    violations,
  ];
  expect(await faultsEverywhere(walk, checks)).toEqual([]);
  // A screen that only says that its request failed passes the checks.
  expect([...server.unrouted]).toEqual([]);
});

test('every screen has room for long words in the largest letters', walkTimeout, async () => {
  const server = await startStillServer();
  // Set before the walk starts, so that its first requests already meet this language.
  server.state(language).language = 'de';
  const walk = await Walk.start(server);
  // The key is handed over as an argument, because the function runs in the page and can't see
  // this module's imports.
  await walk.page.evaluate((key) => localStorage.setItem(key, 'max'), textSizeKey);
  await walk.load();
  expect(await faultsEverywhere(walk, [tooWide, crowded])).toEqual([]);
});

test('every screen is clear of the notch of a phone on its side', walkTimeout, async () => {
  const walk = await Walk.start(await startStillServer(), { viewport: { width: 844, height: 390 }, hasTouch: true });
  const devtools = await walk.page.context().newCDPSession(walk.page);
  // `layout.ts` reads the insets just once, when it is first run, so they must be set by then. Of
  // the 844 px, 726 remain between the two sides.
  await devtools.send('Emulation.setSafeAreaInsetsOverride', { insets: { left: 59, right: 59, bottom: 21 } });
  // Small letters end before they reach it.
  await walk.page.evaluate((key) => localStorage.setItem(key, 'max'), textSizeKey);
  await walk.load();
  expect(await faultsEverywhere(walk, [tooWide, crowded])).toEqual([]);
});

test('every screen fits a computer, also in an older browser', walkTimeout, async () => {
  const walk = await Walk.start(await startStillServer(), { viewport: { width: 1280, height: 800 } });
  // An init script runs in each new document before the page's own scripts, so the app never sees
  // the removed features.
  await walk.page.addInitScript(removeNewFeatures);
  await walk.load();
  const checks = [brokenOrBlank, tooWide, crowded];
  expect(await faultsEverywhere(walk, checks)).toEqual([]);
  await walk.to('/t/tide-api');
  await walk.page.getByTestId('composer-grip').press('Enter');
  expect(await walk.lastingFaults('the sizes of the text box', checks)).toEqual([]);
});
