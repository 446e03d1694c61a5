/*
 * Finds the row of story cards in another site's page and hides everything else. The phone shell evaluates this text
 * in that page and calls the result, so the file must stay one expression: no export and no closing semicolon.
 *
 *   "place"      finds and isolates the row; returns its box as JSON, or "wall" or "missing"
 *   "fit"        returns the box of the row found earlier, placing it again if the site has redrawn it
 *   "report"     describes the page's structure as JSON, without its content
 *   "off", "on"  shows the whole page again, or only the row
 */
(action, givenSelectors) => {
  const selectors = Array.isArray(givenSelectors) ? givenSelectors : [];
  const trayMark = 'data-mivora-tray';
  const wrapperMark = 'data-mivora-tray-inner';
  const styleId = 'mivora-stories-tray';
  const limits = { elements: 8000, top: 600, wrappers: 3, items: 16, layoutRows: 40, probeRows: 30, text: 20000 };
  const minCards = 3;

  const boxOf = (element) => element.getBoundingClientRect();
  const median = (values) => [...values].sort((one, other) => one - other)[Math.floor(values.length / 2)];

  /** The elements that a selector matches; null when it cannot be parsed. */
  function matchesOf(selector) {
    try {
      return document.querySelectorAll(selector);
    } catch {
      return null;
    }
  }

  /** An element's visible children, looking through single wrappers. */
  function itemsOf(element, wrappers = []) {
    const items = [...element.children].filter((child) => {
      const { width, height } = boxOf(child);
      return width > 0 && height > 0;
    });
    if (items.length > 1) return { items, wrappers };
    if (items.length === 1 && wrappers.length < limits.wrappers) return itemsOf(items[0], [...wrappers, items[0]]);
    return { items: [], wrappers: [] };
  }

  /** The elements near the top of the document that have enough items to be a row. */
  function* candidates() {
    const elements = document.body?.getElementsByTagName('*') ?? [];
    for (const element of Array.prototype.slice.call(elements, 0, limits.elements)) {
      if (!element.firstElementChild) continue;
      const box = boxOf(element);
      if (box.height <= 0 || box.top + scrollY > limits.top || box.bottom + scrollY < 0) continue;
      const { items, wrappers } = itemsOf(element);
      if (items.length < minCards) continue;
      yield { element, box, items, wrappers, itemBoxes: items.slice(0, limits.items).map(boxOf) };
    }
  }

  /** Whether a candidate holds portrait cards of one size, side by side, that run past an edge. */
  function rowOfCards({ element, box, itemBoxes }) {
    const boxes = itemBoxes.filter(({ width, height }) => width >= 8 && height >= 8);
    if (boxes.length < minCards) return false;
    const [width, height, top] = ['width', 'height', 'top'].map((side) => median(boxes.map((one) => one[side])));
    const cards = boxes.filter(
      (one) =>
        Math.abs(one.width - width) <= 0.3 * width &&
        Math.abs(one.height - height) <= 0.3 * height &&
        Math.abs(one.top - top) <= Math.max(20, 0.15 * height) &&
        one.height > 1.2 * one.width &&
        one.width >= 40 &&
        one.width <= 200,
    );
    if (cards.length < minCards || cards.some((card, at) => at > 0 && card.left <= cards[at - 1].left)) return false;
    const right = Math.max(...boxes.map((one) => one.right));
    return right > Math.min(box.right, innerWidth) + 10 || element.scrollWidth - element.clientWidth > 20;
  }

  function findTray() {
    for (const selector of selectors) {
      const element = matchesOf(selector)?.[0];
      if (element) return { element, wrappers: [] };
    }
    let first;
    for (const candidate of candidates()) {
      if (!rowOfCards(candidate)) continue;
      if (['auto', 'scroll'].includes(getComputedStyle(candidate.element).overflowX)) return candidate;
      first = first ?? candidate;
    }
    return first;
  }

  /** The colour on which an element is drawn. */
  function groundOf(element) {
    if (!element) return '';
    const colour = getComputedStyle(element).backgroundColor;
    return colour === 'transparent' || /^rgba\(.*,\s*0\)$/.test(colour) ? groundOf(element.parentElement) : colour;
  }

  function addStyle(ground) {
    const style = document.createElement('style');
    style.id = styleId;
    style.textContent = `
      html, body { overflow: hidden !important; background: none !important; }
      body * { visibility: hidden !important; }
      [${trayMark}], [${trayMark}] * { visibility: visible !important; }
      [${trayMark}] { overflow-x: auto !important; overflow-y: hidden !important; touch-action: pan-x !important; }
      [${wrapperMark}] { transform: none !important; }
      ${ground && `html { background: ${ground} !important; }`}`;
    (document.head ?? document.documentElement).append(style);
  }

  function placementOf(tray) {
    const { top, left, width, height } = boxOf(tray);
    return JSON.stringify({ state: 'ready', top: top + scrollY, left: left + scrollX, width, height, vw: innerWidth });
  }

  function place() {
    if (/^\/(login|checkpoint|accounts\/login|challenge)/.test(location.pathname)) return 'wall';
    const tray = findTray();
    if (!tray) return 'missing';
    tray.element.setAttribute(trayMark, '');
    for (const wrapper of tray.wrappers) wrapper.setAttribute(wrapperMark, '');
    const ground = groundOf(tray.element);
    scrollTo(0, 0);
    if (!document.getElementById(styleId)) addStyle(ground);
    return placementOf(tray.element);
  }

  function fit() {
    const tray = document.querySelector(`[${trayMark}]`);
    return tray ? placementOf(tray) : place();
  }

  function switchStyle(media) {
    document.getElementById(styleId)?.setAttribute('media', media);
    return action;
  }

  /** The kind of screen that stands in the way of the feed, if any. */
  function interstitialKind(hasPassword) {
    // biome-ignore lint/performance/useDomNodeTextContent: scripts and hidden text must not count
    const text = (document.body?.innerText ?? '').slice(0, limits.text).toLowerCase();
    const leadsToApp = (link) => /^(intent|fb):|play\.google\.com|market:\/\//i.test(link.getAttribute('href'));
    if ([...document.links].some(leadsToApp) || /open (the |in )?app|(use|get) the app/.test(text)) return 'open-app';
    if (/continue in (the )?browser|not now/.test(text)) return 'continue-browser';
    const asksConsent = /allow (all )?cookies|cookies? (policy|settings)/.test(text);
    if (asksConsent || document.querySelector('[data-cookiebanner]')) return 'consent';
    return hasPassword ? 'login' : '';
  }

  function layoutRows(element, depth = 0, rows = []) {
    if (!element || rows.length >= limits.layoutRows || element.matches('script, style, noscript, link, meta')) {
      return rows;
    }
    const dataNames = element.getAttributeNames().filter((name) => name.startsWith('data-'));
    rows.push({
      tag: element.tagName.toLowerCase(),
      depth,
      aria: element.hasAttribute('aria-label'),
      id: element.hasAttribute('id'),
      data: dataNames.slice(0, 12),
      cls: [...element.classList].slice(0, 6).map((name) => name.slice(0, 8)),
      role: element.getAttribute('role') || undefined,
    });
    for (const child of element.children) layoutRows(child, depth + 1, rows);
    return rows;
  }

  const depthOf = (element) => (element === document.body ? 0 : 1 + depthOf(element.parentElement));

  function probeRow(candidate) {
    const { element, box, items, wrappers, itemBoxes } = candidate;
    const least = (side) => Math.min(...itemBoxes.map((one) => one[side]));
    const most = (side) => Math.max(...itemBoxes.map((one) => one[side]));
    const pixels = {
      x: box.left,
      y: box.top + scrollY,
      w: box.width,
      h: box.height,
      minW: least('width'),
      maxW: most('width'),
      minH: least('height'),
      maxH: most('height'),
      leftSpan: most('left') - least('left'),
      topSpan: most('top') - least('top'),
      right: most('right'),
    };
    const { position, overflowX, display } = getComputedStyle(element);
    return {
      tag: element.tagName.toLowerCase(),
      depth: depthOf(element),
      ...Object.fromEntries(Object.entries(pixels).map(([name, value]) => [name, Math.round(value)])),
      children: items.length,
      wraps: wrappers.length,
      position,
      overflowX,
      display,
      transform: [element, ...wrappers].some((one) => getComputedStyle(one).transform !== 'none'),
      childPosition: getComputedStyle(items[0]).position,
      cards: rowOfCards(candidate),
    };
  }

  function report() {
    const password = document.querySelector('input[type="password"]') !== null;
    const probe = [];
    for (const candidate of candidates()) {
      if (probe.push(probeRow(candidate)) >= limits.probeRows) break;
    }
    return JSON.stringify({
      host: location.host,
      path: location.pathname,
      queryKeys: [...new Set(new URLSearchParams(location.search).keys())],
      title: document.title.slice(0, 200),
      password,
      interstitial: interstitialKind(password),
      elements: document.getElementsByTagName('*').length,
      counts: Object.fromEntries(selectors.map((selector) => [selector, matchesOf(selector)?.length ?? -1])),
      layout: layoutRows(document.body),
      probe,
      viewport: { w: innerWidth, h: innerHeight },
    });
  }

  const actions = new Map([
    ['place', place],
    ['fit', fit],
    ['report', report],
    ['off', () => switchStyle('not all')],
    ['on', () => switchStyle('all')],
  ]);
  try {
    return actions.get(action)?.() ?? '';
  } catch {
    // The page is someone else's and may have replaced anything. The shell needs a text whatever happens.
    return action === 'report' ? '{}' : 'missing';
  }
}
