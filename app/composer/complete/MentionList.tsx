/*
 * Offers up to six conversations while an "@" word is being typed, and puts a reference to the
 * picked one in its place.
 */
import { useState } from 'react';
import { filterConversations, pickableConversations } from '~/core/sessions/drafts/picker';
import { refToken, rememberRef } from '~/core/sessions/drafts/refs';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { CompletionList } from './CompletionList';
import { insertMention, mentionTrigger } from './completion';
import { type CompletionTarget, useCompletion } from './useCompletion';

const maxEntries = 6;

/** Turns "@" and a few letters into a reference to another conversation. */
export function MentionList(target: CompletionTarget) {
  const t = useTranslate();
  const { open, apply } = useCompletion(target, mentionTrigger);
  const [hasOpened, setHasOpened] = useState(false);
  // Set while rendering, so the check is what prevents an endless loop. It stays true, which keeps
  // the load's key when the list closes.
  if (open && !hasOpened) setHasOpened(true);
  const { data: conversations = [] } = useLoad(hasOpened ? 'conversations' : null, pickableConversations);
  if (!open) return null;

  const options = filterConversations(conversations, open.query, maxEntries).map(({ session, title, project }) => ({
    key: session,
    title,
    detail: project,
    onPick() {
      // The token is made from the title alone, so the session it stands for has to be noted
      // separately.
      rememberRef(title, session);
      apply(insertMention(target.text.get(), open, refToken(title)));
    },
  }));
  return options.length > 0 && <CompletionList label={t('composer.referToThread')} options={options} />;
}
