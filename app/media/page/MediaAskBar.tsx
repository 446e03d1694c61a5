/*
 * Wires the shared ask bar to the media page. The tab and the playback choose its wording, and
 * sending puts a line of context before the user's message and starts a new chat on the page's
 * server.
 */
import { AskAboutBar } from '~/composer/ask/AskAboutBar';
import { askNewChat } from '~/core/api/conversations/conversations';
import { lastTapsNote } from '~/core/native/mediaTrail';
import { usePageServer } from '~/core/net/pageServer';
import { useTranslate } from '~/i18n/runtime';
import { usePlayerState } from '~/media/player/MusicPlayer';
import { positionAt } from '~/media/player/playback';
import { askSubject, contextLine } from './askContext';
import type { MediaTab, WatchKind } from './tabNames';

/**
 * Keyed by what `askSubject` returns, so a new subject needs an entry here.
 */
const texts = {
  now: { placeholder: 'media.askPlaceholderNow', send: 'media.startChatNow' },
  music: { placeholder: 'media.askPlaceholder', send: 'media.startChat' },
  book: { placeholder: 'media.askPlaceholderBook', send: 'media.startChatBook' },
  podcast: { placeholder: 'media.askPlaceholderPodcast', send: 'media.startChatPodcast' },
  practice: { placeholder: 'media.askPlaceholderPractice', send: 'media.startChatPractice' },
} as const;

/** Starts a chat with an agent about what plays, or about the list that is shown. */
export function MediaAskBar({ tab, watchKind }: { tab: MediaTab; watchKind: WatchKind }) {
  const t = useTranslate();
  const server = usePageServer();
  // A question that waits for a file is about what played when Send was pressed.
  const playback = usePlayerState((state) => state);
  const { placeholder, send } = texts[askSubject(tab, playback.data)];
  const ask = async (message: string) => {
    // Worked out before the await below, from the playback of the render that made this function.
    const context = contextLine(playback, positionAt(playback, Date.now()), tab, watchKind);
    // Empty parts are dropped before joining, so a missing note leaves no stray space behind the
    // context.
    const prefix = [context, await lastTapsNote(server)].filter(Boolean).join(' ');
    return askNewChat(`${prefix}\n\n${message}`, { server });
  };
  return <AskAboutBar draftKey="(media)" placeholder={t(placeholder)} sendLabel={t(send)} ask={ask} />;
}
