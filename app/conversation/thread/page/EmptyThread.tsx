/*
 * Chooses what to say in a thread that has no messages, by the first case that applies: the chat
 * is on another device, it is sealed, loading failed, it is still loading, or it is truly empty.
 * The order matters, since the earlier cases explain why nothing will load, and an error or a
 * loading line would mislead there.
 */
import { isLocalChat } from '~/core/sessions/ids';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';
import type { ThreadLive } from '~/core/thread/useThreadLive';
import { useTranslate } from '~/i18n/runtime';
import { LoadState } from '~/shell/ui/feedback/LoadState';

/** A chat that lives on another device, without a copy that this one can show. */
const isElsewhere = (session: string, { localCopy }: ThreadLive) => isLocalChat(session) && !localCopy?.full;

interface EmptyThreadProps {
  session: string;
  live: ThreadLive;
  row?: SessionRow;
  sealed: boolean;
}

/** Shown in place of the messages while there are none. */
export function EmptyThread({ session, live, row, sealed }: EmptyThreadProps) {
  const t = useTranslate();
  if (isElsewhere(session, live)) {
    // The row may be absent or lack a device name, and the text then speaks of another device
    // without naming it.
    const device = row?.device_name;
    return (
      <div className="thread-empty" data-testid="local-elsewhere">
        <p>{device ? t('thread.localElsewhere', { device }) : t('thread.localElsewhereAnon')}</p>
        <p className="hint">{t('thread.localElsewhereNote')}</p>
      </div>
    );
  }
  if (sealed) return <p className="thread-empty">{t('thread.sealedBody')}</p>;
  if (live.error) {
    // The live state holds its error as text, so it is wrapped in an Error for LoadState, whose
    // retry restarts the thread.
    const reload = () => live.thread.restart();
    return (
      <div className="thread-empty">
        <LoadState of={{ data: undefined, error: new Error(live.error), loading: false, reload }} />
      </div>
    );
  }
  if (!live.loaded) return <p className="thread-empty delayed">{t('common.loading')}</p>;
  return <p className="thread-empty">{t(live.missing ? 'thread.nothingYet' : 'thread.noMessages')}</p>;
}
