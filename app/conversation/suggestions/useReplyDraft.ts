/*
 * Offers replies for a chat in two ways: a short list that loads by itself when the newest reply
 * changes, and one whole draft that goes into the composer's box on request. Both take the chat
 * context, session, recipient and intent from the same `request`. The list's loader leaves its
 * pending answer in `prefetch`, so that a draft asked for soon after can use that answer instead
 * of asking again. The list is empty while the draft register is off or the chat is read-only.
 */
import { useRef } from 'react';
import type { Composer } from '~/composer/useComposer';
import { chatContext } from '~/conversation/tidy/chatContext';
import type { Tidy } from '~/conversation/tidy/useTidy';
import { newestReplyId, type TimelineItem } from '~/conversation/timeline/timeline';
import { boxOf } from '~/core/sessions/drafts/box';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { useTimedState } from '~/lib/clock';
import { type ReadableStore, useStore } from '~/lib/store';
import { useFollow } from '~/shell/notices/useFollow';
import { type DraftedReply, draftReply } from '~/speech/tidy/services';

const noteMs = 8_000;
const quickReplyCount = 3;
const none: string[] = [];

/** Changes whenever anyone adds to the chat, the user included. */
function newestMessageId(items: TimelineItem[]): string {
  const newest = items.at(-1);
  if (!newest) return '';
  // Items of other kinds share one value. It still differs from the id of the message before them,
  // and that is enough to retire the quick replies.
  return newest.kind === 'message' ? newest.message.id : 'sending';
}

function noDraftNote(t: Translate, error?: Error): string {
  if (error?.message === 'no_answer') return t('composer.draft.slow');
  return error ? t('composer.draft.failed', { why: error.message }) : t('composer.draft.none');
}

interface ReplyDraftInput {
  composer: Composer;
  timeline: ReadableStore<TimelineItem[]>;
  tidy: Pick<Tidy, 'settings' | 'session' | 'registers'>;
  readOnly?: boolean;
}

export type ReplyDraft = ReturnType<typeof useReplyDraft>;

/** Drafts replies in a chat with people: a few quick ones when a message arrives, and a whole one on request. */
export function useReplyDraft({ composer, timeline, tidy, readOnly }: ReplyDraftInput) {
  const t = useTranslate();
  const { session } = tidy;
  const { person: recipient, intent } = tidy.settings;
  const on = tidy.registers.draft && !readOnly;
  // While drafting is off this is empty, which makes the key of the load below null.
  const theirNewest = useStore(timeline, (items) => (on ? newestReplyId(items) : ''));
  const newest = useStore(timeline, (items) => (on ? newestMessageId(items) : ''));
  const [note, setNote] = useTimedState<string>(noteMs);
  const action = useAction({ quiet: true });
  const follow = useFollow();
  const prefetch = useRef<{ to: string; intent?: string; answer: Promise<DraftedReply> }>(undefined);

  const box = boxOf(composer.draftKey);
  const typed = () => box.content().words.trim();
  const request = () => ({ context: chatContext(timeline.get()), session, recipient, intent });

  const quick = useLoad(session && theirNewest ? [session, theirNewest] : null, async (signal) => {
    const body = request();
    // Text in the box means that the user is already answering, so no quick replies are asked for.
    if (typed() || !body.context.length) return undefined;
    const answer = draftReply({ ...body, suggest: quickReplyCount, signal });
    // Stored before the await, so that a draft requested meanwhile waits for this same promise.
    prefetch.current = { to: theirNewest, intent, answer };
    const { replies, error } = await answer;
    if (error) throw error;
    // They fit the chat as it is now, and go as soon as anyone adds to it.
    return { after: newest, replies };
  }).data;

  const writeDraft = async () => {
    setNote();
    // Read before any waiting, because the comparison after the answer shows whether the user went
    // on typing.
    const hint = typed();
    const followed = follow();
    const { current } = prefetch;
    // The early request carried no hint, so its answer serves only an empty box, and only for the
    // same newest reply and the same intent.
    const isOfUse = !hint && current?.to === theirNewest && current.intent === intent;
    const ahead = isOfUse ? await current.answer : undefined;
    // An early answer that failed is passed over and a new request is made.
    const { draft, error } = ahead && !ahead.error ? ahead : await draftReply({ ...request(), hint });
    if (!draft) {
      // Without this, the next press would get the same empty early answer again.
      prefetch.current = undefined;
      return setNote(noDraftNote(t, error));
    }
    // If the box held "ok" at the start and holds "ok, but" now, the draft is put apart and the
    // newer words stay.
    if (typed() !== hint) return box.put({ text: draft }, 'apart');
    if (hint) {
      // In their place, as they may be a message that the user changes.
      box.change(box.id(), ({ files }) => ({ words: draft, files }));
      if (followed.isAwaited()) composer.box.current?.focus();
      return;
    }
    // The caret stays where the user writes by now.
    if (followed.isAwaited()) composer.handle.put(draft);
    else box.put({ text: draft }, 'first');
  };

  return {
    on,
    replies: on && quick?.after === newest ? quick.replies : none,
    busy: action.busy,
    note,
    draft: (): void => void action.run('draft', writeDraft),
  };
}
