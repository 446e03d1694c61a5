/*
 * Offers a checkbox item that toggles sending read receipts on opening, plus an item that returns
 * to the default, shown only when `own` is set. State and actions come from `useReadMarks`.
 */
import { useTranslate } from '~/i18n/runtime';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { useReadMarks } from './readReceipts';

/** The menu items that choose when a room sends read receipts. */
export function ReadReceiptItems({ onClose }: { onClose: () => void }) {
  const t = useTranslate();
  const { mode, own, toggle, resetMode } = useReadMarks();
  const on = mode === 'open';
  // Builds a click handler that closes the menu before it runs the action.
  const closeAnd = (action: () => void) => () => {
    onClose();
    action();
  };
  return (
    <>
      <MenuItem
        className={on ? 'on' : ''}
        role="menuitemcheckbox"
        aria-checked={on}
        data-testid="read-on-open"
        onClick={closeAnd(toggle)}
      >
        <span aria-hidden="true">{on ? '☑ ' : '☐ '}</span>
        {t('thread.read.onOpen')}
      </MenuItem>
      {own && (
        <MenuItem data-testid="read-default" onClick={closeAnd(resetMode)}>
          {t('thread.read.useDefault')}
        </MenuItem>
      )}
    </>
  );
}
