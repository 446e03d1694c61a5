// The shell, the composer and the thread view lay themselves out around elements that others render: bars, the footer,
// the player. These are the class names they know them by. A screen that renames one must rename it here.

/** Single class names, for `byClass`. */
export const pageClass = {
  actionKey: 'fab',
  agentsStrip: 'agents-strip',
  bottomCorner: 'bars-corner-bottom',
  composer: 'composer',
  floatingMic: 'floating-mic',
  footer: 'footer',
  mic: 'mic',
  player: 'speech-bar',
  readingPopup: 'reading-popup',
  sendAnswer: 'send-answer',
  threadKeys: 'thread-keys',
  threadStrip: 'thread-strip',
  topCorner: 'bars-corner-top',
} as const;

/** The thread that is the page itself, not one docked beside another page. */
const openThread = '.page .thread:not(.docked)';

export const pageSelector = {
  openThread,
  /** What floats over a page and keeps clear of its parts. */
  floating: '.bars-corner, .floating-mic, .speech-bar, .composer, .fab, .signin-banner',
  thread: '.thread',
  viewport: '.viewport',
  messages: '.messages',
  /** One row of them. */
  message: '.msg',
  /** What a conversation shares its height with: its page, or its dock on another page. */
  column: '.thread-page, .talk-dock',
  /** Lists in that column that scroll, and shrink when there is little room. */
  openLists: '.agents-body, .bg-strip',
  threadViewport: `${openThread} .viewport`,
  footer: '.footer',
  composer: '.composer',
  composerBox: '.page .composer textarea',
  composerText: '.composer textarea',
  clearText: '.clear-text',
  /** Inside a footer while the user writes a message. */
  writing: '.composer textarea:focus, .reply-strip:not(.taken-back)',
  /** The composer stays unfolded while the user works inside one of these. */
  keepsComposerOpen: '.composer, .box-pause, .popover, .sheet-wrap, [role="menu"], [role="dialog"]',
  /** Dragging it resizes what is below, and scrolls nothing. */
  grip: '.grip',
  /** Dragging inside these does not resize the composer. */
  attachments: '.file-chips, .clip-words',
  questionDock: '.ask-dock',
  pauseKey: '.box-pause',
  questionCard: '.question-card',
  seekLine: '.seek-line',
  /**
   * Keys that float in the window's corners. In full screen, the menu key is one of them. So is a toast's Undo: the way
   * through a long list would take longer than it stays.
   */
  cornerKeys: '.bars-corner, .floating-mic, .page > .dock :is(.fab, .ui-toast .key), .bars-hidden .menu-key',
  /** Dragging inside these does not stop the view from following the reading. */
  seekControls: '.seek-line, .seek-row, [data-no-seek]',
  handsFreeTip: '.hands-free-tip',
  talkDock: '.talk-dock',
  dock: '.page > .dock',
  nowPlayingTab: '.media-tab-now',
  searchField: '.search-page .search-field',
  searchResults: '.search-page .search-results',
  pageWithTags: '.page[data-tags]',

  header: 'header.bar',
  /** Anything that lies over the page. */
  overlays: `[aria-modal="true"], [role="dialog"], [role="menu"], .sheet-wrap, .popover-scrim, .section-scrim,
    .image-viewer`,
  sheetHead: '.ui-sheet-head, .full-head',
  /** What a form or a sheet is there for. */
  mainKey: '.key.primary',
  /** A player's Play or Pause. */
  playerMainKey: '.skey.main',
  /** Keys that let somebody in or allow something. The focus never moves to one by itself. */
  grantKeys: '.grant-keys',
  heading: 'header.bar h1',
  /** The text of a document or note. */
  documentText: '.reader-page > main',
  titleButton: '.title-button',
  menuKey: '.page > header.bar .menu-anchor > button',
  appMenu: '.section-menu',
  /** Headers that can hold the ask key, and the elements that stay after it. */
  askKeyHeader: 'header.bar:not(.select-bar, .section-bar)',
  headerEnd: '.user-chip, .menu-anchor, .speech-default-chip',

  /** What makes room for notices by a margin. A conversation doesn't: its reader's place would move. */
  aboveContent: '.page:not(.thread-page) > header.bar, .new-chat > header.bar',
  aboveDock: '.page:not(.thread-page) > main',
  /** What notices keep clear of. */
  topBars: '.demo-bar, header.bar, .agents-place, .thread-strip',
  serverStrip: '.server-strip',
  signinBanner: '.signin-banner',
  bottomBars: '.footer, .page > .dock',
  /** Scrolling inside these does not fold the bars. */
  ownScrolling: '.bar, .dock, .footer, .composer, .menu, .sheet, [role="dialog"]',
  /** Pulling inside these does not bring the bars back. */
  ownPulls: '.menu, .sheet, [role="dialog"], .composer',
  /** Tapping inside these does not bring the bars back. Other tap targets opt in with `data-taps`. */
  ownTaps: `.speech-bar, .composer, .footer, .dock, .card, [class*="-card"], .sheet, .sheet-wrap, .menu, .popover,
    .ask-dock, .reading-popup, .bars-corner, .bars-tip, .floating-mic, [data-swipe-reply], [data-taps]`,
  /** Floating controls that move out of the corner keys' way themselves. */
  yieldsToCorners: '.bars-tip, .hands-free-tip, .jump-pills, .rail-yield',
  /** Controls that a corner key must not cover at all. */
  neverCovered: '[data-rail-stays], .reply-chips-row',
  /** While one of these is open, the screen does not go black by itself. */
  keepsScreenOn: '.question-card, .image-viewer',
} as const;

/**
 * Like `querySelectorAll`, but without looking through a conversation's messages, only at what follows the last one. They
 * have tens of thousands of elements, and every search through them takes milliseconds.
 */
export function findAroundMessages(selector: string, root: Element = document.body): HTMLElement[] {
  const messages = root.querySelector(pageSelector.messages);
  const search = (element: Element): Element[] => {
    if (!messages || !element.contains(messages)) return [...element.querySelectorAll(selector)];
    const { lastElementChild: last } = element;
    const children = element === messages && last ? [last] : [...element.children];
    return children.flatMap((child) => [...(child.matches(selector) ? [child] : []), ...search(child)]);
  };
  return search(root).filter((element) => element instanceof HTMLElement);
}

/** The elements with any of the given classes, apart from those in messages. */
export const byClass = (...names: string[]): HTMLElement[] =>
  findAroundMessages(names.map((name) => `.${name}`).join());

/** `byClass`, limited to the page's content. */
export const inPage = (...names: string[]): HTMLElement[] =>
  byClass(...names).filter((element) => element.closest('.page') !== null);
