/** What a tap means something to, though it may have no handler of its own. */
const ownTaps = [
  'a, button, input, textarea, select, label, summary, details, video, audio, iframe',
  '[contenteditable]:not([contenteditable="false"])',
  ...['button', 'link', 'slider', 'menuitem', 'checkbox', 'switch', 'tab', 'option', 'dialog', 'menu', 'listbox'].map(
    (role) => `[role="${role}"]`,
  ),
  '.speech-bar, .composer, .footer, .dock, .card, [class*="-card"], .sheet, .sheet-wrap, .menu, .popover, .ask-dock',
  '.reading-popup, .bars-corner, .bars-tip, .floating-mic',
].join();

const tapHandlers = [
  'onClick',
  'onDoubleClick',
  'onPointerDown',
  'onPointerUp',
  'onMouseDown',
  'onMouseUp',
  'onTouchStart',
  'onTouchEnd',
].flatMap((name) => [name, `${name}Capture`]);

/**
 * Whether a component listens for taps on an element. React keeps the properties that an element was drawn with beside
 * it; thus nothing that is pressed has to say so a second time.
 */
function hearsTaps(element: Element): boolean {
  const key = Object.keys(element).find((name) => name.startsWith('__reactProps$'));
  const props = key && (element as unknown as Record<string, object>)[key];
  return Boolean(props) && tapHandlers.some((name) => typeof (props as Record<string, unknown>)[name] === 'function');
}

/** Whether a tap here is meant for nothing in particular. */
export function isPlainContent(target: EventTarget | null): boolean {
  if (!(target instanceof Element) || !target.closest('.page') || target.closest(ownTaps)) return false;
  for (let at: Element | null = target; at && at !== document.body; at = at.parentElement) {
    if (hearsTaps(at)) return false;
  }
  return true;
}
