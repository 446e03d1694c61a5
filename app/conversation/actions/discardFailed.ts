import { forgetFiles } from '~/composer/attach/arrivals';
import { shortQuote } from '~/core/notices/lateNews';
import { dropFailed, findSend } from '~/core/sessions/sends/sends';
import { formatItems, translate } from '~/i18n/runtime';
import { afterVisible } from '~/lib/dom/visibility';
import type { StatusNote } from '~/shell/notices/useStatusNote';

/** As long as the note shows. */
const undoMs = 6_000;

/** Gives up a failed message, with its files. A line offers to bring it back. */
export function discardFailed(draftKey: string, id: string, showNote: (note: StatusNote | null) => void): void {
  const send = findSend(draftKey, id);
  const undo = dropFailed(draftKey, id);
  if (!send || send.state === 'untaken') return;
  const run = () => {
    undo();
    showNote(null);
  };
  const value = shortQuote(send.text) || formatItems(send.waitsFor ?? []);
  const text = translate('common.labelled', { label: translate('thread.discard'), value });
  showNote({ text, act: { label: translate('home.undo'), testId: 'discard-undo', run } });
  afterVisible(undoMs, () => forgetFiles(send.text));
}
