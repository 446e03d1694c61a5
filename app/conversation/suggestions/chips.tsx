import { Pencil } from 'lucide-react';
import { useThreadActions } from '~/conversation/actions/context';
import type { ReplyAction, ReplySuggestion } from '~/core/thread/state';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { classNames } from '~/lib/dom/classNames';
import { storedFlag, useStore } from '~/lib/store';
import { ActionArrow } from '~/shell/controls/ActionArrow';
import { keepFocus } from '~/shell/gestures/keyboard';
import { useLongPress } from '~/shell/gestures/useLongPress';
import { Button, type ButtonProps } from '~/shell/ui/Button';
import type { ReplyDraft } from './useReplyDraft';

const tuckedStore = storedFlag('mivora.chat.suggestionTucked');

/** Whether the chips are folded into one line that scrolls. */
export const useSuggestionTucked = () => ({ on: useStore(tuckedStore), toggle: () => tuckedStore.set((on) => !on) });

/** A button of the chips row. Pressing it leaves the focus in the text box. */
export function Chip({ className, ...rest }: ButtonProps) {
  const tucked = useSuggestionTucked().on;
  const classes = classNames('suggestion reply-chip', className, tucked && 'tucked');
  return <Button className={classes} onMouseDownCapture={keepFocus} {...rest} />;
}

interface ReplyChipProps {
  reply: ReplySuggestion;
  /** Its position among the replies, from 1. */
  n: number;
  hint: string;
  onTap: () => void;
  onHold: () => void;
}

/** A suggested reply. A tap acts on release, since the row may move before the click; the keyboard uses the click. */
export function ReplyChip({ reply: { text, source, agent }, n, hint, onTap, onHold }: ReplyChipProps) {
  return (
    <Chip
      data-testid="reply-chip"
      data-source={source}
      data-agent={agent}
      data-n={n}
      title={hint}
      {...useLongPress(onHold, { onTap })}
      onClick={onTap}
    >
      {text}
    </Chip>
  );
}

const hints: Record<string, TextKey> = {
  open: 'composer.actionHint.open',
  listen: 'composer.actionHint.listen',
  play: 'composer.actionHint.listen',
  task: 'composer.actionHint.task',
};

const marks: Record<string, string> = { open: '↗\uFE0E', listen: '▶\uFE0E', play: '▶\uFE0E' };

/** Something that a reply offers to do. It sends no message. */
interface ActionChipProps {
  action: ReplyAction;
  /** It has been started. */
  busy: boolean;
  /** It, or another one, has. */
  waits: boolean;
  onTap: () => void;
}

export function ActionChip({ action, busy, waits, onTap }: ActionChipProps) {
  const t = useTranslate();
  const { kind, label, confirm } = action;
  const asks = confirm ? ` · ${t('composer.actionAsks')}` : '';
  return (
    <Chip
      className={classNames('action-chip', confirm && 'confirm')}
      data-testid="action-chip"
      data-kind={kind}
      data-confirm={confirm || undefined}
      title={`${t(own(hints, kind) ?? 'composer.actionHint.app')}${asks}`}
      waits={waits}
      aria-busy={busy || undefined}
      onClick={onTap}
    >
      <span className="action-mark" aria-hidden="true">
        {own(marks, kind) ?? <ActionArrow />}
      </span>
      {label}
      {confirm && '…'}
    </Chip>
  );
}

/** The chip that drafts a reply, and the quick replies. None of them sends: their words go into the box. */
export function DraftChips({ draft, withReplies }: { draft: ReplyDraft; withReplies: boolean }) {
  const t = useTranslate();
  const { fillOnce } = useThreadActions();
  return (
    <>
      <Chip
        className="draft-chip"
        data-testid="draft-chip"
        title={t('composer.draft.title')}
        waits={draft.busy}
        aria-busy={draft.busy || undefined}
        onClick={draft.draft}
      >
        <Pencil size="1em" aria-hidden />
        {t(draft.busy ? 'composer.draft.busy' : 'composer.draft.button')}
      </Chip>
      {withReplies &&
        draft.replies.map((text, index) => (
          <ReplyChip
            key={text}
            reply={{ text, source: 'model' }}
            n={index + 1}
            hint={t('composer.draft.replyHint')}
            onTap={() => fillOnce(text)}
            onHold={() => fillOnce(text)}
          />
        ))}
    </>
  );
}
