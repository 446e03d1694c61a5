import { type ReactNode, useEffect, useRef } from 'react';
import { useLiveField, useThreadPage } from '~/conversation/context/pageContext';
import { fetchUsage } from '~/core/api/settings/agents';
import { gitChipText } from '~/core/model/git/changes';
import { usePageNow, usePageServer } from '~/core/net/pageServer';
import { byServer } from '~/core/net/routing/byServer';
import { mergedStore } from '~/core/servers/serverStore';
import type { RestartHold } from '~/core/sessions/reads/listAnswers';
import { useServerRestart } from '~/core/sessions/reads/states';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import type { GitState } from '~/core/thread/state';
import { useTranslate } from '~/i18n/runtime';
import { startPoller } from '~/lib/async/poller';
import { isAlerting, isUsageAlertHidden, setUsageHidden, useUsageHidden } from '~/sessions/usage/usageHidden';
import { restartText, usageAlertText } from './statusTexts';
import './statusLine.css';

const refreshMs = 300_000;

type Usage = Awaited<ReturnType<typeof fetchUsage>>;

/** The last answer of each server, so that the next thread that opens has its line at once. */
const usages = byServer<Usage | undefined>(mergedStore({}), undefined);

/** The usage windows of the page's server that are close to their limit and that the user has not hidden, and the extra credit. */
function useUsageAlerts() {
  const server = usePageServer();
  const usage = usages.useValue(server);
  useEffect(() => {
    const poll = async (signal: AbortSignal) => {
      const show = (answer?: Usage) => signal.aborted || usages.set(server, answer);
      await fetchUsage({ signal, server }).then(show, (error) => {
        show();
        throw error;
      });
    };
    const poller = startPoller(poll, () => refreshMs);
    return () => poller.stop();
  }, [server]);

  const alerts = usage?.windows.filter(isAlerting) ?? [];
  const hidden = useUsageHidden(server);
  const hiddenUpTo = hidden?.atPct ?? Number.POSITIVE_INFINITY;
  const showAllAgain = alerts.some(({ percent }) => percent >= hiddenUpTo);
  useEffect(() => {
    if (showAllAgain) setUsageHidden(server, null);
  }, [showAllAgain, server]);

  return { alerts: alerts.filter((alert) => !isUsageAlertHidden(hidden, alert)), credit: usage?.extra };
}

/** The status line of the page's thread. `showGit` is off while the header shows the repository itself. */
export function ThreadStatusLine({ showGit }: { showGit: boolean }) {
  const { session, row, sealed, openSheet } = useThreadPage();
  const needsYou = useLiveField('approval') !== null;
  const git = useLiveField('git');
  if (sealed || isRoom(row)) return null;
  return (
    <StatusLine
      session={session}
      needsYou={needsYou}
      git={showGit ? git : null}
      onGit={() => openSheet({ name: 'repo' })}
      onUsage={() => openSheet({ name: 'usage' })}
      onRestart={() => openSheet({ name: 'restart' })}
    />
  );
}

interface StatusTapProps {
  testId: string;
  title: string;
  onTap: () => void;
  children: ReactNode;
}

/** The line moves when the keyboard opens, so a click counts only if the press began on the same key. */
function StatusTap({ testId, title, onTap, children }: StatusTapProps) {
  const pressed = useRef(false);
  return (
    <button
      type="button"
      className={`status-tap ${testId}`}
      data-testid={testId}
      title={title}
      onPointerDown={(event) => {
        // The text box keeps the focus.
        event.preventDefault();
        pressed.current = true;
      }}
      onPointerCancel={() => {
        pressed.current = false;
      }}
      onClick={({ detail }) => {
        const byKeyboard = detail === 0;
        if (pressed.current || byKeyboard) onTap();
        pressed.current = false;
      }}
    >
      {children}
    </button>
  );
}

function RestartTime({ hold }: { hold: RestartHold }) {
  return restartText(useTranslate(), hold, usePageNow(30));
}

interface StatusLineProps {
  /** The agent waits for an answer or an approval. */
  needsYou: boolean;
  git: GitState | null;
  session: string;
  onGit: () => void;
  onUsage: () => void;
  onRestart: () => void;
}

/** One line under the composer: a coming restart, an open question, the repository, and usage close to its limit. */
function StatusLine({ session, needsYou, git, onGit, onUsage, onRestart }: StatusLineProps) {
  const t = useTranslate();
  const restart = useServerRestart(session);
  const { alerts, credit } = useUsageAlerts();
  const items = [
    restart && (
      <strong key="restart">
        <StatusTap testId="status-restart" title={t('restartSheet.open')} onTap={onRestart}>
          <RestartTime hold={restart} />
        </StatusTap>
      </strong>
    ),
    needsYou && <strong key="needs-you">{t('statusLine.needsYou')}</strong>,
    git && (
      <span key="git" className="git">
        <StatusTap testId="status-git" title={t('thread.gitOpen')} onTap={onGit}>
          {gitChipText(git, t('statusLine.detached'))}
        </StatusTap>
      </span>
    ),
    ...alerts.map((alert) => (
      <strong key={`usage-${alert.kind}-${alert.label}`}>
        <StatusTap testId="status-usage" title={t('statusLine.usageOpen')} onTap={onUsage}>
          {usageAlertText(t, alert, credit)}
        </StatusTap>
      </strong>
    )),
  ].flatMap((item) => item || []);
  if (!items.length) return null;
  return (
    <p
      className={git && items.length === 1 ? 'status-line git-only' : 'status-line'}
      data-testid="status-line"
      aria-live="off"
    >
      {items}
    </p>
  );
}
