import type { ReplyAction, ReplySuggestion } from '~/core/thread/liveRecords';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { ActionArrow } from '~/shell/brand/ActionArrow';
import { keepFocus } from '~/shell/gestures/keyboard';
import { useLongPress } from '~/shell/gestures/useLongPress';

interface ReplyChipProps {
  reply: ReplySuggestion;
  /** Its place among the replies, from 1. */
  n: number;
  onTap: () => void;
  onHold: () => void;
}

/** A reply that one tap sends. */
export function ReplyChip({ reply, n, onTap, onHold }: ReplyChipProps) {
  const t = useTranslate();
  const { text, source, agent } = reply;
  const by = source === 'agent' && agent ? `${t('composer.chipsFrom', { name: agent })} · ` : '';
  return (
    <button
      type="button"
      className="suggestion reply-chip"
      data-testid="reply-chip"
      data-source={source}
      data-agent={agent}
      data-n={n}
      title={`${by}${t('composer.chipHint')}`}
      {...useLongPress(onHold)}
      onMouseDown={keepFocus}
      onClick={onTap}
    >
      {text}
    </button>
  );
}

const hints: Record<string, TextKey> = {
  open: 'composer.actionHint.open',
  listen: 'composer.actionHint.listen',
  play: 'composer.actionHint.listen',
  task: 'composer.actionHint.task',
};

const signs: Record<string, string> = { open: '↗\uFE0E', listen: '▶\uFE0E', play: '▶\uFE0E' };

/** Something that a reply offers to do. It sends no message. */
export function ActionChip({ action, onTap }: { action: ReplyAction; onTap: () => void }) {
  const t = useTranslate();
  const { kind, label, confirm } = action;
  const asks = confirm ? ` · ${t('composer.actionAsks')}` : '';
  return (
    <button
      type="button"
      className={confirm ? 'suggestion reply-chip action-chip confirm' : 'suggestion reply-chip action-chip'}
      data-testid="action-chip"
      data-kind={kind}
      data-confirm={confirm || undefined}
      title={`${t(own(hints, kind) ?? 'composer.actionHint.app')}${asks}`}
      onMouseDown={keepFocus}
      onClick={onTap}
    >
      <span className="action-mark" aria-hidden="true">
        {own(signs, kind) ?? <ActionArrow />}
      </span>
      {label}
      {confirm && '…'}
    </button>
  );
}
