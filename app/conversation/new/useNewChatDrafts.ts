import { useEffect, useEffectEvent, useState } from 'react';
import type { ComposerHandle } from '~/composer/draft/ComposerDraftKeeper';
import { useSavedDrafts } from '~/composer/draft/useSavedDrafts';
import { addSavedDraft, type SavedDraft } from '~/core/api/conversations/drafts';
import { errorText } from '~/core/net/apiError';
import { useTranslate } from '~/i18n/runtime';
import { nowSeconds } from '~/lib/time';
import type { StatusNote } from '~/shell/notices/useStatusNote';
import { useDropFromState } from './route';

const noticeMs = 9_000;
const failedNoticeMs = 6_000;

/** The drafts that arrived in a router state and were opened. History may still hold such a state. */
const openedOnArrival = new Set<string>();

interface DraftsInput {
  handle: ComposerHandle;
  /** The list is wanted. */
  enabled: boolean;
  isPrivate: boolean;
  /** A draft to open at once. */
  arriving?: SavedDraft;
}

/** Puts the new-chat box aside as a saved draft, and takes saved drafts back into it. */
export function useNewChatDrafts({ handle, enabled, isPrivate, arriving }: DraftsInput) {
  const t = useTranslate();
  const dropFromState = useDropFromState();
  const { drafts, add, remove } = useSavedDrafts(enabled);
  const [saving, setSaving] = useState(false);
  const [notice, setNotice] = useState<StatusNote | null>(null);
  /** The list may have been read before the server deleted the draft that arrived. */
  const [consumedId, setConsumedId] = useState('');

  useEffect(() => {
    if (!notice) return;
    const timer = setTimeout(() => setNotice(null), notice.failed ? failedNoticeMs : noticeMs);
    return () => clearTimeout(timer);
  }, [notice]);

  const save = async () => {
    const text = handle.take();
    if (!text.trim()) return setNotice({ text: t('savedDrafts.nothing'), failed: true });
    setSaving(true);
    await addSavedDraft(text, nowSeconds(), isPrivate).then(
      (draft) => {
        add({ ...draft, text: draft.text || text });
        setNotice({ text: t('savedDrafts.saved', { title: draft.title || t('savedDrafts.untitled') }) });
      },
      (error) => {
        handle.putBack(text);
        setNotice({ text: t('savedDrafts.failed', { why: errorText(error) }), failed: true });
      },
    );
    setSaving(false);
  };

  /** Opening a draft consumes it. One that came without its text stays, or its words would be lost. */
  const open = async (draft: SavedDraft) => {
    setNotice(null);
    if (!draft.text) return;
    handle.put(draft.text);
    setConsumedId(draft.id);
    if (!(await remove(draft))) setConsumedId('');
  };

  const openArriving = useEffectEvent((draft: SavedDraft) => {
    if (!openedOnArrival.has(draft.id)) void open(draft);
    openedOnArrival.add(draft.id);
    dropFromState('savedDraft');
  });
  useEffect(() => {
    if (!arriving) return;
    const frame = requestAnimationFrame(() => openArriving(arriving));
    return () => cancelAnimationFrame(frame);
  }, [arriving]);

  const listed = drafts.filter(({ id }) => id !== consumedId);
  return { drafts: listed, open, remove, save, saving, notice, dismissNotice: () => setNotice(null) };
}

export type NewChatDrafts = ReturnType<typeof useNewChatDrafts>;
