/*
 * Renders the key that starts a draft and, if withReplies is set, the draft's quick replies as
 * numbered chips. The key reflects draft.busy in its label and its waiting state. A tap and a hold
 * on a quick reply both lead to fill. Each text also serves as the React key, so draft.replies
 * must not hold the same text twice.
 */
import { Pencil } from 'lucide-react';
import { Chip, ReplyChip } from '~/conversation/suggestions/chips';
import { useThreadActions } from '~/conversation/thread/actions/context';
import { useTranslate } from '~/i18n/runtime';
import type { ReplyDraft } from './useReplyDraft';

/** The chip that drafts a reply, and the quick replies. None of them sends: their words go into the box. */
export function DraftChips({ draft, withReplies }: { draft: ReplyDraft; withReplies: boolean }) {
  const t = useTranslate();
  const { fill } = useThreadActions();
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
            onTap={() => fill(text)}
            onHold={() => fill(text)}
          />
        ))}
    </>
  );
}
