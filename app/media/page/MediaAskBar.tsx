import { useState } from 'react';
import { AskComposer, useAskDraft } from '~/composer/ask/AskComposer';
import type { AttachStatus } from '~/composer/attach/incoming';
import { askNewChat } from '~/core/api/conversations/conversations';
import { threadPath } from '~/core/links/threadLinks';
import { errorText } from '~/core/net/apiError';
import { lastTapsNote } from '~/core/net/mediaTrail';
import { baseName } from '~/core/thread/sharedFiles';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { usePlayer, usePlayerState } from '~/media/player/MusicPlayer';
import { positionAt } from '~/media/player/playback';
import { useNavigateWhileMounted } from '~/shell/nav/useNavigateWhileMounted';
import { Note } from '~/shell/ui/Note';
import { askSubject, contextLine } from './askContext';
import type { MediaTab, WatchKind } from './tabNames';

const maxTitleLength = 60;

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
  const navigate = useNavigateWhileMounted();
  const player = usePlayer();
  const draft = useAskDraft('(media)');
  const action = useAction();
  const [status, setStatus] = useState<AttachStatus | null>(null);
  const { placeholder, send: sendLabel } = texts[usePlayerState(({ data }) => askSubject(tab, data))];

  const ask = async (message: string) => {
    const title = draft.text.trim() || draft.files.map(baseName).join(', ');
    const playback = player.state.get();
    const context = contextLine(playback, positionAt(playback, Date.now()), tab, watchKind);
    setStatus({ text: t('newChat.opening') });
    const prefix = [context, await lastTapsNote()].filter(Boolean).join(' ');
    const { session, pane } = await askNewChat(`${prefix}\n\n${message}`);
    draft.sent(message);
    if (session) void navigate(threadPath(session), { state: { title: title.slice(0, maxTitleLength) } });
    else setStatus({ text: pane ? t('newChat.sentTo', { pane }) : t('newChat.sentToHost') });
  };
  const showFailure = (error: unknown) => setStatus({ text: errorText(error), failed: true });
  const send = () => {
    const message = draft.message();
    if (message) void action.run('ask', () => ask(message).catch(showFailure));
  };

  return (
    <div className="media-ask">
      {status && <Note failed={status.failed}>{status.text}</Note>}
      <AskComposer
        draft={draft}
        busy={action.busy}
        placeholder={t(placeholder)}
        sendLabel={t(sendLabel)}
        onSend={send}
      />
    </div>
  );
}
