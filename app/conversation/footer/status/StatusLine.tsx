import { type ReactNode, useRef } from 'react';
import { gitChipText } from '~/core/git/changes';
import type { RestartHold } from '~/core/sessions/reads/listAnswers';
import { useServerRestart } from '~/core/sessions/reads/states';
import type { GitState } from '~/core/thread/state';
import { useTranslate } from '~/i18n/runtime';
import { useTicker } from '~/lib/clock';
import { restartText, usageAlertText } from './statusTexts';
import { useUsageAlerts } from './useUsageAlerts';
import './statusLine.css';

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
  return restartText(useTranslate(), hold, useTicker(true, 30_000) / 1_000);
}

interface StatusLineProps {
  /** The agent waits for an answer or an approval. */
  needsYou: boolean;
  git: GitState | null;
  /** The thread whose server's usage counts; the current server's without one. */
  session?: string;
  /** Whether to look for usage alerts. */
  usage?: boolean;
  onGit: () => void;
  onUsage: () => void;
  onRestart: () => void;
}

/** One line under the composer: a coming restart, an open question, the repository, and usage close to its limit. */
export function StatusLine({ session, needsYou, git, usage = true, onGit, onUsage, onRestart }: StatusLineProps) {
  const t = useTranslate();
  const restart = useServerRestart();
  const { alerts, credit } = useUsageAlerts(usage, session);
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
