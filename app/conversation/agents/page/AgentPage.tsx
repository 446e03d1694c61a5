/*
 * Puts a background agent's page together: header, task, read-only log and a line for messages.
 * `useAgentLog` feeds all of them, and its first message becomes the task strip instead of a row.
 * Stop and send run through the same `useAction`, so one holds back the other, and their outcome
 * shows in the note above the message line.
 */
import { ChevronDown, ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { useLocation } from 'react-router';
import * as v from 'valibot';
import { useComposer } from '~/composer/useComposer';
import { isRunningAgent } from '~/conversation/agents/agents';
import { ThreadView } from '~/conversation/thread/ThreadView';
import { TimelineBuilder } from '~/conversation/timeline/timeline';
import { messageThreadAgent, stopThreadAgent } from '~/core/api/conversations/threadAgents';
import type { ServerMessage } from '~/core/thread/messageTypes';
import { SessionIdContext } from '~/files/chips/sessionContext';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Note } from '~/shell/ui/Note';
import { AgentHeader } from './AgentHeader';
import { AgentMessageForm } from './AgentMessageForm';
import { useAgentLog } from './useAgentLog';
import './agentPage.css';

/**
 * Router state can be missing or of another shape, for instance when the page is opened by its
 * address; the fallback then yields an empty description, and the title ends up as the id.
 */
const arrival = v.fallback(v.object({ description: v.string() }), { description: '' });
const readOnly = { readOnly: true };

/** What an agent was asked to do: its log's very first message, once that is loaded. Empty otherwise. */
function agentTask([first]: ServerMessage[], older: boolean): string {
  // With older messages still to load, `first` is merely the oldest one loaded, so nothing is
  // taken for the task yet.
  if (older || first?.role !== 'user' || first.shell || first.command) return '';
  // A message without text gives an empty task and so keeps its row in the log.
  return first.parts
    .flatMap((part) => (part.type === 'text' ? [part.text] : []))
    .join('\n')
    .trim();
}

function Task({ text }: { text: string }) {
  const t = useTranslate();
  const [open, setOpen] = useState(false);
  const Caret = open ? ChevronDown : ChevronRight;
  return (
    <section className="thread-strip agent-task" data-testid="agent-task">
      <button type="button" aria-expanded={open} onClick={() => setOpen(!open)}>
        <b>{t('agents.task')}</b> <span>{!open && text.split('\n')[0]}</span>
        <Caret size="1.2em" aria-hidden />
      </button>
      {open && <p>{text}</p>}
    </section>
  );
}

/** One background agent of a thread: its task and log, with a way to stop it or pass it a message. */
export function AgentPage({ session, id }: { session: string; id: string }) {
  const t = useTranslate();
  const { description } = v.parse(arrival, useLocation().state);
  const { agent, messages, older, error, earlier, refresh, setAgent } = useAgentLog(session, id);
  const action = useAction();
  const composer = useComposer('');
  // Created once and kept across renders, not built anew for each.
  const [timeline] = useState(() => new TimelineBuilder());
  const task = agentTask(messages, older);
  // Drops the message that the task strip already shows.
  const shown = task ? messages.slice(1) : messages;
  const items = timeline.build({
    session,
    messages: shown,
    approval: null,
    live: null,
    liveId: null,
    optimistic: [],
    dock: true,
  });
  // Needs both a running agent and a running turn on the newest message; with no messages it is
  // false.
  const isRunning = agent !== null && isRunningAgent(agent) && Boolean(messages.at(-1)?.turn?.running);

  const stop = () =>
    action.run('stop', async () => {
      // The answer may bring the agent's new state, which is shown at once; the refresh then
      // fetches the log as well.
      const stopped = await stopThreadAgent(session, id);
      if (stopped.agent) setAgent(stopped.agent);
      action.setNote(t(stopped.via === 'stop_task' ? 'agents.stopSent' : 'agents.stopAsked'));
      refresh();
    });
  // The promise of `run` must be returned: the form awaits it to learn whether the words were sent
  // and may leave the box.
  const send = (words: string) =>
    action.run('send', async () => {
      const { queued } = await messageThreadAgent(session, id, words);
      action.setNote(t(queued ? 'agents.messageQueued' : 'agents.messageSent'));
    });

  // The error is shown here only beside existing rows, as the `empty` slot receives it when there
  // are none.
  const status = (
    <>
      {error && items.length > 0 && <Note failed>{error.message}</Note>}
      <ActionNote of={action} testId="agent-note" />
      {agent && <AgentMessageForm busy={action.busy} onSend={send} />}
    </>
  );
  return (
    <SessionIdContext value={session}>
      <main className="page thread-page agent-page">
        <AgentHeader
          session={session}
          title={agent?.description || description || id}
          agent={agent}
          busy={action.running}
          onStop={stop}
        />
        {task && <Task text={task} />}
        <ThreadView
          items={items}
          composer={composer}
          options={readOnly}
          slots={{
            empty: (
              <div className="thread-empty">
                <LoadState
                  of={{ data: agent ?? undefined, error, loading: agent === null && !error, reload: refresh }}
                  empty={t('agents.nothingYet')}
                />
              </div>
            ),
            status,
          }}
          activity={{ isRunning, working: null, workingAt: 0, onStop: stop }}
          earlier={older ? earlier : undefined}
        />
      </main>
    </SessionIdContext>
  );
}
