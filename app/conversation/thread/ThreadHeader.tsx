import type { ThreadLive } from '~/core/thread/useThreadLive';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { BackButton } from '~/shell/nav/back/BackButton';
import { Nav } from '~/shell/nav/Nav';
import { UserChip } from '~/shell/profile/UserChip';

const stateLabels: Record<string, TextKey> = {
  working: 'thread.stateWorking',
  waiting: 'thread.stateWaiting',
  approval: 'thread.stateApproval',
  live: 'thread.stateLive',
  ended: 'thread.stateEnded',
};

/** The state that the header names: the agent's own, or whether the thread runs at all. */
function shownState({ state, sessionLive }: ThreadLive): string | null {
  if (state) return state;
  return sessionLive === null ? null : sessionLive ? 'live' : 'ended';
}

/** The thread's name, what its agent is doing, and whether the page is up to date. */
export function ThreadHeader({ live, title }: { live: ThreadLive; title: string }) {
  const t = useTranslate();
  const state = shownState(live);
  const label = state && stateLabels[state];
  return (
    <header className="bar thread-bar">
      <Nav current="chats" inside name={title} under={<BackButton />} />
      <span className="thread-sub">
        {live.stale && <span className="hint">{t('thread.updating')}</span>}
        {!live.stale && live.transport === 'poll' && (
          <span className="hint" title={t('thread.pollingHint')}>
            {t('thread.polling')}
          </span>
        )}
        {state && <span className={`badge ${state}`}>{label ? t(label) : state}</span>}
      </span>
      <UserChip compact />
    </header>
  );
}
