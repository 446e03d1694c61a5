/*
 * Provides two ways to control the same read receipt setting: a chip for the composer's tools and
 * a pair of menu items. Both take the mode and its `toggle` from `useReadMarks` and hold no state
 * of their own.
 */
import { ToolChip } from '~/composer/tools/ToolChip';
import { useTranslate } from '~/i18n/runtime';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { useReadMarks } from './readReceipts';

/** Switches a room between sending read receipts on opening it and on replying. */
export function ReadReceiptsChip() {
  const t = useTranslate();
  const { mode, toggle } = useReadMarks();
  // Any mode other than `open` is presented as sending on reply.
  const on = mode === 'open';
  const title = t(on ? 'composer.readOnOpenTitle' : 'composer.readOnReplyTitle');
  return (
    <ToolChip on={on} aria-pressed={on} data-testid="read-chip" title={title} onClick={toggle}>
      {t(on ? 'composer.readOnOpen' : 'composer.readOnReply')}
    </ToolChip>
  );
}

/** The menu items that choose when a room sends read receipts. */
export function ReadReceiptItems({ onClose }: { onClose: () => void }) {
  const t = useTranslate();
  const { mode, own, toggle, resetMode } = useReadMarks();
  const on = mode === 'open';
  // Returns a handler rather than running at once, so it can wrap `toggle` and `resetMode` alike.
  // `onClose` runs first.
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
