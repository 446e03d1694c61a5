import { useEffect, useEffectEvent, useState } from 'react';
import { boxReady, useBoxWaits } from '~/composer/attach/arrivals';
import type { ComposerHandle } from '~/composer/draft/keepComposerDraft';
import { useSavedDrafts } from '~/composer/draft/SavedDraftsList';
import type { SavedDraft } from '~/core/api/conversations/drafts';
import { errorText } from '~/core/model/apiError';
import { boxOf } from '~/core/sessions/drafts/box';
import { newChatDraftKey } from '~/core/sessions/drafts/drafts';
import { sendAside } from '~/core/sessions/sends/sends';
import { useTranslate } from '~/i18n/runtime';
import { useDropFromState } from '~/shell/nav/useDropFromState';
import { useStatusNote } from '~/shell/notices/useStatusNote';

/** How long the user can read under which title a draft was saved. */
const savedMs = 9_000;

/** The drafts that were opened, by server. After a double tap, history asks for them again. */
const opened = new Set<string>();

interface DraftsInput {
  handle: ComposerHandle;
  /** The server that keeps them. */
  server: string;
  /** The list is wanted. */
  enabled: boolean;
  isPrivate: boolean;
  /** A draft to open at once. */
  arriving?: SavedDraft;
}

/** Puts the new-chat box aside as a saved draft, and takes saved drafts back into it. */
export function useNewChatDrafts({ handle, server, enabled, isPrivate, arriving }: DraftsInput) {
  const t = useTranslate();
  const dropFromState = useDropFromState();
  const { drafts, load, ...saved } = useSavedDrafts(server, enabled);
  const [saving, setSaving] = useState(false);
  const isWaiting = useBoxWaits(newChatDraftKey);
  const { note: notice, show: setNotice, begin, dismiss: dismissNotice } = useStatusNote('', savedMs);

  const save = async () => {
    if (!(await boxReady(newChatDraftKey))) return;
    const text = boxOf(newChatDraftKey).text();
    if (!text.trim()) return setNotice({ text: t('savedDrafts.nothing'), failed: true });
    setNotice(null);
    setSaving(true);
    await sendAside(newChatDraftKey, { text }, () => saved.save(text, isPrivate)).then(
      ({ title }) => setNotice({ text: t('savedDrafts.saved', { title: title || t('savedDrafts.untitled') }) }),
      (error) => setNotice({ text: t('savedDrafts.failed', { why: errorText(error) }), failed: true }),
    );
    setSaving(false);
  };

  const discard = (draft: SavedDraft) =>
    saved.discard(draft, (action, title) => {
      const report = begin(title, action);
      setNotice(null);
      return ({ ok, message: text }, undo) => {
        const act = undo && { label: t('home.undo'), testId: 'undo-draft', run: undo };
        setNotice(text ? { text, failed: !ok, report, act } : null);
        if (ok) report.worked();
      };
    });

  // A server may use an id again.
  const keyOf = ({ id, at }: SavedDraft) => `${server} ${id} ${at}`;
  /** Opening a draft consumes it. One that came without its text stays, or its words would be lost. */
  const open = async (draft: SavedDraft) => {
    setNotice(null);
    if (!draft.text) return setNotice({ text: t('doc.empty'), failed: true });
    handle.put(draft.text);
    opened.add(keyOf(draft));
    const why = await saved.remove(draft);
    if (!why) return;
    // It is still on offer.
    opened.delete(keyOf(draft));
    setNotice({ text: why, failed: true });
  };

  const openArriving = useEffectEvent((draft: SavedDraft) => {
    if (!opened.has(keyOf(draft))) void open(draft);
    dropFromState('savedDraft');
  });
  useEffect(() => {
    if (!arriving) return;
    const frame = requestAnimationFrame(() => openArriving(arriving));
    return () => cancelAnimationFrame(frame);
  }, [arriving]);

  return {
    drafts,
    load,
    open,
    discard,
    save,
    saving: saving || isWaiting,
    notice,
    dismissNotice,
  };
}

export type NewChatDrafts = ReturnType<typeof useNewChatDrafts>;
