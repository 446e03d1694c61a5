/*
 * Shows one background agent's log as a read-only thread, under a header with its facts and above
 * a line for messages to it. `useAgentLog` supplies the agent, its messages and the server's time;
 * the first message is split off as the task, and the rest becomes the rows of `ThreadView`.
 * Stopping and sending share one `useAction`, so while either runs the keys of both wait, and one
 * note reports on both.
 */
import { ChevronDown, ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { useLocation } from 'react-router';
import * as v from 'valibot';
import { AutoGrowLine } from '~/composer/box/AutoGrowLine';
import { addHeard } from '~/composer/box/addHeard';
import { typeInto, useHasText } from '~/composer/composerText';
import { useComposer } from '~/composer/useComposer';
import { useDictatedSend } from '~/composer/useDictatedSend';
import { ThreadView } from '~/conversation/page/ThreadView';
import { useThreadRow } from '~/conversation/page/useThreadRow';
import { WaitingWords } from '~/conversation/rows/ReplyStrip';
import { TimelineBuilder } from '~/conversation/timeline/timeline';
import { type AgentRun, messageThreadAgent, stopThreadAgent } from '~/core/api/conversations/threadAgents';
import type { ServerMessage } from '~/core/model/messageTypes';
import { shortQuote } from '~/core/notices/lateNews';
import { sendAside } from '~/core/sessions/sends/sends';
import { SessionIdContext } from '~/files/chips/sessionContext';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { classNames } from '~/lib/dom/classNames';
import { useStore } from '~/lib/store';
import { DictateButton } from '~/shell/controls/mic/DictateButton';
import { SendButton } from '~/shell/controls/SendButton';
import { BackButton } from '~/shell/nav/back/BackButton';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { agentDuration, agentStatusLabel, isRunningAgent } from './agents';
import { useAgentLog } from './useAgentLog';
import './agentPage.css';

/**
 * The router state that a link to this page may carry. Opened without it, or with another shape,
 * the parse falls back to an empty description instead of throwing.
 */
const arrival = v.fallback(v.object({ description: v.string() }), { description: '' });
/**
 * Kept outside the component so that each render passes the same object.
 */
const readOnly = { readOnly: true };

/**
 * A status without an entry here, such as 'stopped', gives the badge no look of its own.
 */
const statusLooks: Record<string, string> = { running: 'working', done: 'live', failed: 'failed' };

/**
 * `toldAt` stands in for the present, so a running agent's time moves on only when the server
 * tells of it again, and the device's clock plays no part. Started at 100 and told of at 130, it
 * shows 30 seconds.
 */
function AgentFacts({ agent, toldAt }: { agent: AgentRun; toldAt: number }) {
  const t = useTranslate();
  const kind = agent.is_fork ? t('agents.fork') : agent.agent_type;
  // The type or the duration can be empty; the filter below drops such a fact, so that no lone dot
  // is left between the others.
  const facts = [kind, agentDuration(t, agent, toldAt), t('agents.steps', { count: agent.steps })];
  return (
    <p className="agent-facts">
      <span>{facts.filter(Boolean).join(' · ')}</span>
      <span className={classNames('badge', statusLooks[agent.status])}>{agentStatusLabel(t, agent.status)}</span>
    </p>
  );
}

interface AgentHeaderProps {
  session: string;
  title: string;
  /**
   * Null until it is known; the header then has neither stop key nor facts.
   */
  agent: AgentRun | null;
  /** When the server told of the agent, in seconds on its clock. */
  toldAt: number;
  /** The name of the action that is running, if any. */
  busy: string | undefined;
  onStop: () => void;
}

/** A background agent's thread, name, facts and stop key. */
function AgentHeader({ session, title, agent, toldAt, busy, onStop }: AgentHeaderProps) {
  const t = useTranslate();
  // `||` and not `??`, so that an empty title also gives way to the general words.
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
      {agent && <AgentFacts agent={agent} toldAt={toldAt} />}
    </header>
  );
}

/** What an agent was asked to do: its log's very first message, once that is loaded. Empty otherwise. */
function agentTask([first]: ServerMessage[], older: boolean): string {
  // While older messages remain to be loaded, the first one here is not the log's first, so the
  // task is not known yet. A shell or command message does not count as a task.
  if (older || first?.role !== 'user' || first.shell || first.command) return '';
  // Parts other than text are skipped. If no text is left the result is empty, and the message
  // stays in the log as an ordinary row.
  return first.parts
    .flatMap((part) => (part.type === 'text' ? [part.text] : []))
    .join('\n')
    .trim();
}

/**
 * Folded, it shows the first line of the task beside the caption; open, the whole text below it.
 */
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

interface AgentMessageFormProps {
  /** The key of the draft. */
  draftKey: string;
  /**
   * True while any action of the page runs, a stop included, not just a send.
   */
  busy: boolean;
  /** Takes the words out of their box. */
  onSend: (words: string) => void;
}

/** A line for a message to a background agent. */
function AgentMessageForm({ draftKey, busy, onSend }: AgentMessageFormProps) {
  const t = useTranslate();
  const { text: box } = useComposer(draftKey);
  const text = useStore(box);
  const label = t('agents.messagePlaceholder');
  // Reads the box when the callback runs, not the `text` of the last render, so it sends what the
  // box holds at that moment. Blank words, or a press while another action runs, send nothing and
  // leave the draft alone.
  const sendKey = useDictatedSend(box, () => {
    const words = box.get().trim();
    if (!busy && words) onSend(words);
  });
  return (
    <>
      <WaitingWords draftKey={draftKey} />
      <div className="agent-form">
        <AutoGrowLine
          value={text}
          maxLength={4_000}
          placeholder={label}
          aria-label={label}
          enterKeyHint="send"
          onChange={({ target }) => typeInto(box, target.value, target.selectionEnd)}
          onEnter={sendKey.press}
        />
        <DictateButton
          asKey
          keepMarks
          prompt={label}
          onHeard={(words) => addHeard(draftKey, words)}
          onListening={sendKey.onListening}
        />
        <SendButton
          label={t('agents.send')}
          busy={sendKey.waits}
          disabled={!useHasText(box)}
          waits={busy}
          onClick={sendKey.press}
        />
      </div>
    </>
  );
}

/** One background agent of a thread: its task and log, with a way to stop it or pass it a message. */
export function AgentPage({ session, id }: { session: string; id: string }) {
  const t = useTranslate();
  const { description } = v.parse(arrival, useLocation().state);
  const { agent, toldAt, messages, older, error, earlier, refresh, setAgent } = useAgentLog(session, id);
  const action = useAction();
  const composer = useComposer('');
  // The initializer runs once, so one builder serves the page for as long as it is mounted.
  const [timeline] = useState(() => new TimelineBuilder());
  // The link's description names the page until the agent has loaded; the id is the last resort.
  const title = agent?.description || description || id;
  const task = agentTask(messages, older);
  // The task has its own strip, so its message is left out of the rows. Without a task nothing is
  // cut off.
  const shown = task ? messages.slice(1) : messages;
  const items = timeline.build({
    session,
    messages: shown,
    approval: null,
    live: null,
    liveId: null,
    optimistic: [],
  });
  // The agent's status alone is not enough: the newest message must also belong to a running turn.
  // An empty log therefore counts as not running, though the header still offers its stop key by
  // status.
  const isRunning = agent !== null && isRunningAgent(agent) && Boolean(messages.at(-1)?.turn?.running);

  const stop = () =>
    action.run(
      'stop',
      async () => {
        // The agent in the answer, if there is one, is put in place at once, so the header need
        // not wait for the refresh that follows.
        const stopped = await stopThreadAgent(session, id);
        if (stopped.agent) setAgent(stopped.agent);
        action.setNote(t(stopped.via === 'stop_task' ? 'agents.stopSent' : 'agents.stopAsked'));
        refresh();
      },
      title,
    );
  // Holds both ids, so each agent of a thread keeps its own draft. The form and `sendAside` must
  // use the same key, as they work on the same draft.
  const draftKey = `(agent ${session} ${id})`;
  const send = (text: string) =>
    action.run(
      'send',
      async () => {
        const { queued } = await sendAside(draftKey, { text }, () => messageThreadAgent(session, id, text));
        action.setNote(t(queued ? 'agents.messageQueued' : 'agents.messageSent'));
      },
      shortQuote(text),
    );

  // With rows on the page a load error is shown here; without rows the `empty` slot below gets it,
  // so it does not appear twice. The message line waits until the agent is known.
  const status = (
    <>
      {error && items.length > 0 && <Note failed>{error.message}</Note>}
      <ActionNote of={action} testId="agent-note" />
      {agent && <AgentMessageForm draftKey={draftKey} busy={action.busy} onSend={send} />}
    </>
  );
  return (
    <SessionIdContext value={session}>
      <main className="page thread-page agent-page">
        <AgentHeader
          session={session}
          title={title}
          agent={agent}
          toldAt={toldAt}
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
