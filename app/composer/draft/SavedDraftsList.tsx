import { X } from 'lucide-react';
import type { ComponentProps } from 'react';
import { addSavedDraft, deleteSavedDraft, fetchSavedDrafts, type SavedDraft } from '~/core/api/conversations/drafts';
import { errorText, hasNoAnswer } from '~/core/model/apiError';
import { changesOver } from '~/core/net/routing/changesOver';
import { serverTimeAt } from '~/core/net/routing/serverClock';
import { newChatDraftKey } from '~/core/sessions/drafts/drafts';
import { sendAside } from '~/core/sessions/sends/sends';
import { formatDate, useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { dotted } from '~/lib/text';
import { Unanswered } from '~/shell/ui/feedback/Unanswered';
import { Key } from '~/shell/ui/Key';
import './savedDrafts.css';

const changes = changesOver<SavedDraft[]>();

/** Call it when something begins, such as "delete-draft:7" of this title. What it returns shows how that went. */
type Begin = (action: string, title: string) => (result: { ok: boolean; message: string }, undo?: () => void) => void;

/** The drafts that the user has put aside on a server. They load on mount, and whenever `enabled` turns true. */
export function useSavedDrafts(server: string, enabled = true) {
  const t = useTranslate();
  const load = useLoad(enabled ? server : null, (signal) =>
    changes.read(server, async () => (await fetchSavedDrafts({ server, signal })).drafts),
  );
  const drafts = changes.useOver(server, load.data) ?? [];

  /** Saves a text as the first draft. */
  const save = async (text: string, isPrivate: boolean) => {
    const now = serverTimeAt(server) / 1_000;
    const { id, title } = await addSavedDraft(text, now, isPrivate, { server });
    const added = (all: SavedDraft[]) => all.some((draft) => draft.id === id);
    if (id !== undefined) changes.note(server, (all) => (added(all) ? all : [{ id, title, text, at: now }, ...all]));
    // Only the server knows the id of one that it merely acknowledges.
    else load.reload();
    return { title };
  };

  /** Removes a draft at once. If the server did not delete it, it comes back, and this resolves to the reason. */
  const remove = async (draft: SavedDraft): Promise<string> => {
    try {
      const without = (all: SavedDraft[]) => all.filter(({ id }) => id !== draft.id);
      await changes.make(server, without, () => deleteSavedDraft(draft.id, { server }));
      return '';
    } catch (error) {
      // Only the answer may have been lost.
      load.reload();
      return errorText(error);
    }
  };

  async function bringBack(draft: SavedDraft, begin: Begin) {
    const end = begin(`restore-draft:${draft.id}`, draft.title);
    // Nothing tells whether it was private. If so, only a trusted model may read it to name it. If it can't be saved, its
    // words are in the box of a new chat from then on.
    await sendAside(newChatDraftKey, { text: draft.text }, () => save(draft.text, true), {}).then(
      () => end({ ok: true, message: '' }),
      (error) => end({ ok: false, message: t('savedDrafts.failed', { why: errorText(error) }) }),
    );
  }
  /** The user's own delete, with Undo. */
  async function discard(draft: SavedDraft, begin: Begin) {
    const end = begin(`delete-draft:${draft.id}`, draft.title);
    const why = await remove(draft);
    const value = draft.title || t('savedDrafts.untitled');
    const message = why || t('common.labelled', { label: t('savedDrafts.delete'), value });
    end({ ok: !why, message }, why || !draft.text ? undefined : () => void bringBack(draft, begin));
  }
  return { drafts, load, save, remove, discard };
}

/** The time for a draft of today, otherwise its day and month. */
function draftTimeLabel(seconds: number): string {
  const at = new Date(seconds * 1_000);
  const isToday = at.toDateString() === new Date().toDateString();
  return formatDate(at, isToday ? { hour: 'numeric', minute: '2-digit' } : { day: 'numeric', month: 'short' });
}

interface SavedDraftsListProps {
  drafts: SavedDraft[];
  /** How they were read: a failure shows, with Retry. */
  load: ComponentProps<typeof Unanswered>['loads'][number];
  /** What their server is called, where the page shows those of several. */
  server?: string;
  onOpen: (draft: SavedDraft) => void;
  onDelete: (draft: SavedDraft) => void;
}

/** The section that lists the saved drafts; nothing when there are none, unless they could not be read. */
export function SavedDraftsList({ drafts, load, server, onOpen, onDelete }: SavedDraftsListProps) {
  const t = useTranslate();
  if (!drafts.length && !hasNoAnswer(load)) return null;
  const title = dotted(t('savedDrafts.title'), server);
  const deleteLabel = t('savedDrafts.delete');
  return (
    <section className="saved-drafts" aria-label={title} data-testid="saved-drafts">
      <h2>{title}</h2>
      <Unanswered loads={[load]} />
      <ul>
        {drafts.map((draft) => (
          <li key={draft.id}>
            <button type="button" className="saved-draft" data-testid="saved-draft" onClick={() => onOpen(draft)}>
              <strong>{draft.title || t('savedDrafts.untitled')}</strong>
              <small>{draftTimeLabel(draft.at)}</small>
              <span>{draft.text}</span>
            </button>
            <Key look="icon" aria-label={deleteLabel} title={deleteLabel} onClick={() => onDelete(draft)}>
              <X size="1em" aria-hidden />
            </Key>
          </li>
        ))}
      </ul>
    </section>
  );
}
