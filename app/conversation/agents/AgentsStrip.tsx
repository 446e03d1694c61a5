/*
 * Shows a thread's background agents as one line of counts that unfolds into a tree of links to
 * their pages. The thread's own counts decide whether there is a strip and when the list is
 * fetched; once loaded, the list decides what counts as running. While the strip is open and an
 * agent runs, a timer loads the list again. The open state lives in a store outside the component,
 * so it outlasts the strip's unmounting.
 */
import { ArrowUpDown, ChevronDown, ChevronRight } from 'lucide-react';
import { type CSSProperties, Fragment, useEffect, useEffectEvent } from 'react';
import { Link } from 'react-router';
import { type AgentRun, fetchThreadAgents } from '~/core/api/conversations/threadAgents';
import { threadPath } from '~/core/net/links/threadLinks';
import { usePageNow } from '~/core/net/pageServer';
import type { AgentCounts } from '~/core/thread/state';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { createStore, useStore } from '~/lib/store';
import { addressPart } from '~/lib/text';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { agentDuration, agentStatusLabel, agentsSort, agentsSummary, agentTree, isRunningAgent } from './agents';
import './agents.css';

const reloadMs = 5_000;

/** Whose strips are open, for as long as the app runs. */
const agentsOpen = createStore<ReadonlyMap<string, boolean>>(new Map());

function AgentList({ session, runs }: { session: string; runs: AgentRun[] }) {
  const t = useTranslate();
  const sort = useStore(agentsSort);
  // A running agent's time is counted up to `now`, so it needs a step of one second. Ended agents
  // do not use `now`, and an hour will do.
  const now = usePageNow(runs.some(isRunningAgent) ? 1 : 3_600);
  // Each link hands over the row's description, with which the agent's page can name itself before
  // its own load is done.
  return (
    <>
      <Key
        look="quiet"
        className="agents-order"
        title={t('agents.changeOrder')}
        onClick={() => agentsSort.set(sort === 'start' ? 'running' : 'start')}
      >
        <ArrowUpDown size="1em" aria-hidden />
        {t(sort === 'start' ? 'agents.startOrder' : 'agents.runningFirst')}
      </Key>
      <ul>
        {agentTree(runs, sort).map(({ row, level }) => (
          <li key={row.id} data-depth={level} data-status={row.status} style={{ '--depth': level } as CSSProperties}>
            <Link to={`${threadPath(session)}/agents/${addressPart(row.id)}`} state={{ description: row.description }}>
              <span
                className={isRunningAgent(row) ? 'dot working' : 'dot'}
                role="img"
                aria-label={agentStatusLabel(t, row.status)}
              />
              <span className="agent-name">
                {level > 0 && <span aria-hidden>↳ </span>}
                {row.description || row.agent_type || row.id}{' '}
                {row.is_fork && <span className="badge">{t('agents.fork')}</span>}
                {isRunningAgent(row) && row.current_step && <small>{row.current_step}</small>}
              </span>
              <span className="agent-time">{agentDuration(t, row, now)}</span>
            </Link>
          </li>
        ))}
      </ul>
    </>
  );
}

/** A thread's background agents: one line of counts that unfolds into their tree. */
export function AgentsStrip({ session, counts }: { session: string; counts: AgentCounts | null }) {
  const t = useTranslate();
  // A thread whose strip was never toggled has no entry and counts as closed.
  const open = useStore(agentsOpen, (all) => all.get(session) ?? false);
  const total = counts?.total ?? 0;
  // The counts are part of the key, so an agent that starts or ends brings a new load, while
  // `keepPrevious` keeps the old list in view. Without agents the key is null.
  const load = useLoad(
    total > 0 ? [session, total, counts?.running] : null,
    (signal) => fetchThreadAgents(session, signal),
    { keepPrevious: true },
  );
  const runs = load.data?.agents;
  // If the counts still say one is running but the loaded list shows all as done, this is false
  // and the polling ends.
  const running = runs ? runs.some(isRunningAgent) : Boolean(counts?.running);

  // An effect event sees the latest `load` without being a dependency; otherwise the timer would
  // start over whenever `load` changed. A tick is skipped while a load is under way or the page is
  // hidden.
  const poll = useEffectEvent(() => {
    if (!load.loading && !document.hidden) load.reload();
  });
  useEffect(() => {
    if (!open || !running) return;
    const timer = setInterval(poll, reloadMs);
    return () => clearInterval(timer);
  }, [open, running]);

  // Must stay below the hooks, which React needs in the same order on each render.
  if (!total) return null;
  const Caret = open ? ChevronDown : ChevronRight;
  // The head's toggle writes a copy of the map, so the other threads keep their entries and the
  // store gets a new value.
  return (
    <section className={open ? 'agents-strip open' : 'agents-strip'} data-testid="agents-strip">
      <button
        type="button"
        className="agents-head"
        aria-expanded={open}
        onClick={() => agentsOpen.set((all) => new Map(all).set(session, !open))}
      >
        <span className={running ? 'dot working' : 'dot shelved'} aria-hidden />
        <span className="agents-words">
          <b>{t('agents.background')}</b>{' '}
          <span>
            {agentsSummary(t, counts, runs).map((count, index) => (
              <Fragment key={count}>
                {index > 0 && ' · '}
                <span>{count}</span>
              </Fragment>
            ))}
          </span>
        </span>
        <Caret size="1.2em" aria-hidden />
      </button>
      {open && (
        <div className="agents-body">
          <LoadState of={load} />
          {runs && <AgentList session={session} runs={runs} />}
        </div>
      )}
    </section>
  );
}
