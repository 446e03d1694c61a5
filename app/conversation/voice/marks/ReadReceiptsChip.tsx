import { ToolChip } from '~/composer/tools/ToolChip';
import { useTranslate } from '~/i18n/runtime';
import { useReadMarks } from './readReceipts';

/** Switches a room between sending read receipts on opening it and on replying. */
export function ReadReceiptsChip() {
  const t = useTranslate();
  const { mode, toggle } = useReadMarks();
  const on = mode === 'open';
  const title = t(on ? 'composer.readOnOpenTitle' : 'composer.readOnReplyTitle');
  return (
    <ToolChip on={on} aria-pressed={on} data-testid="read-chip" title={title} onClick={toggle}>
      {t(on ? 'composer.readOnOpen' : 'composer.readOnReply')}
    </ToolChip>
  );
}
