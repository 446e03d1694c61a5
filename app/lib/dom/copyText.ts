/** Copies by the old way, which works without a secure context. */
function copyThroughPage(text: string): boolean {
  const area = document.createElement('textarea');
  area.value = text;
  area.readOnly = true;
  area.inputMode = 'none';
  area.style.cssText = 'position: fixed; top: 0; opacity: 0';
  let taken = false;
  const fill = (event: ClipboardEvent) => {
    event.preventDefault();
    event.clipboardData?.setData('text/plain', text);
    taken = event.clipboardData !== null;
  };
  const focused = document.activeElement;
  document.body.append(area);
  document.addEventListener('copy', fill, { once: true, capture: true });
  try {
    area.focus({ preventScroll: true });
    area.select();
    return document.execCommand('copy') && taken;
  } catch {
    return false;
  } finally {
    document.removeEventListener('copy', fill, { capture: true });
    area.remove();
    if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
  }
}

/** Puts a text into the clipboard. Answers whether it is there. */
export async function copyText(text: string): Promise<boolean> {
  try {
    if (isSecureContext && navigator.clipboard) {
      await navigator.clipboard.writeText(text);
      return true;
    }
  } catch {
    // The page may lack the permission that the old way does not need.
  }
  return copyThroughPage(text);
}
