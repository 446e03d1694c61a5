/*
 * Draws the bar above a background agent's log: the way back to its thread, its title, its facts,
 * and a stop key while it runs. It holds only whether the title is unfolded; the agent and the
 * running action come from the page, which also does the stopping.
 */
import { useState } from 'react';
import { agentDuration, agentStatusLabel, isRunningAgent } from '~/conversation/agents/agents';
import { useThreadRow } from '~/conversation/thread/page/data/useThreadRow';
import type { AgentRun } from '~/core/api/conversations/threadAgents';
import { useTranslate } from '~/i18n/runtime';
import { useTicker } from '~/lib/clock';
import { classNames } from '~/lib/dom/classNames';
import { BackButton } from '~/shell/nav/back/BackButton';
import { Key } from '~/shell/ui/Key';

/**
 * Statuses that are not listed, 'stopped' among them, leave the badge plain.
 */
const statusLooks: Record<string, string> = { running: 'working', done: 'live', failed: 'failed' };

function AgentFacts({ agent }: { agent: AgentRun }) {
  const t = useTranslate();
  // The ticker counts in milliseconds and the agent's times are in seconds, hence the division. It
  // is switched on only for a running agent, since an ended one's duration does not depend on
  // `now`.
  const now = useTicker(isRunningAgent(agent), 1_000) / 1_000;
  const kind = agent.is_fork ? t('agents.fork') : agent.agent_type;
  const facts = [kind, agentDuration(t, agent, now), t('agents.steps', { count: agent.steps })];
  return (
    <p className="agent-facts">
      <span className={classNames('badge', statusLooks[agent.status])}>{agentStatusLabel(t, agent.status)}</span>
      <span>{facts.filter(Boolean).join(' · ')}</span>
    </p>
  );
}

interface AgentHeaderProps {
  session: string;
  title: string;
  /**
   * Null before the first load, when only the title and the way back are shown.
   */
  agent: AgentRun | null;
  /** The name of the action that is running, if any. */
  busy: string | undefined;
  onStop: () => void;
}

/** A background agent's thread, name, facts and stop key. */
export function AgentHeader({ session, title, agent, busy, onStop }: AgentHeaderProps) {
  const t = useTranslate();
  // An empty title falls back as well as a missing one.
  const thread = useThreadRow(session)?.title || t('agents.theThread');
  const [full, setFull] = useState(false);
  return (
    <header className={full ? 'bar agent-bar full' : 'bar agent-bar'}>
      <BackButton />
      <div className="agent-heading">
        <BackButton className="agent-crumb" title={t('agents.backTo', { title: thread })}>
          {thread}
        </BackButton>
        <h1>
          <button type="button" aria-expanded={full} onClick={() => setFull(!full)}>
            {title}
          </button>
        </h1>
      </div>
      {agent && isRunningAgent(agent) && (
        <Key look="danger" data-testid="agent-stop" waits={busy !== undefined} onClick={onStop}>
          {busy === 'stop' ? '…' : t('agents.stop')}
        </Key>
      )}
      {agent && <AgentFacts agent={agent} />}
    </header>
  );
}
