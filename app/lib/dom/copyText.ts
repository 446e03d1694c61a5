/** Copies with `execCommand`, which works without a secure context. */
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

/** Copies a text to the clipboard, and returns whether it succeeded. */
export async function copyText(text: string): Promise<boolean> {
  try {
    if (isSecureContext && navigator.clipboard) {
      await navigator.clipboard.writeText(text);
      return true;
    }
  } catch {
    // The page may lack the clipboard permission, which the fallback doesn't need.
  }
  return copyThroughPage(text);
}

/** `copyText` for a press that also leads to another page: the text is copied before that page takes the focus. */
export const copyAtOnce = async (text: string): Promise<boolean> => copyThroughPage(text) || copyText(text);
