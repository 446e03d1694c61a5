/*
 * Lists the agents and commands that a thread has running in the background, each with its age and
 * a stop key. The caller passes the list in; the strip adds only the ids it has stopped itself, so
 * that a row goes away as soon as its stop succeeds, even if the list still names it.
 */
import { useState } from 'react';
import { stopThreadTask } from '~/core/api/conversations/threadAgents';
import { usePageNow } from '~/core/net/pageServer';
import type { BackgroundWork } from '~/core/sessions/reads/listAnswers';
import { durationText } from '~/i18n/durationText';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { SortedKeys } from '~/shell/gestures/SortedKeys';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Key } from '~/shell/ui/Key';
import './agents.css';

/**
 * Ages need no finer step, which spares the rows a render each second.
 */
const ageStepSeconds = 15;

function TaskRow({ task, onStop }: { task: BackgroundWork['items'][number]; onStop: () => Promise<void> }) {
  const t = useTranslate();
  const now = usePageNow(ageStepSeconds);
  // One action for each row, so stopping one task leaves the other keys free, and a note appears
  // beside the task it is about.
  const stopping = useAction();
  const isAgent = task.kind === 'agent';
  const kind = t(isAgent ? 'thread.bgStrip.agent' : 'thread.bgStrip.command');
  const name = task.description || kind;
  const stopLabel = t('thread.bgStrip.stopNamed', { name });
  // A task without a start time shows no age; the test is against undefined, so a start of 0 would
  // still count.
  return (
    <li data-testid="bg-task" data-task={task.id} title={task.description || undefined}>
      <span className="bg-kind" role="img" aria-label={kind}>
        {isAgent ? '◆' : '›_'}
      </span>
      <span className="bg-name">{name}</span>
      <span className="bg-age">{task.started !== undefined && durationText(t, now - task.started)}</span>
      <Key
        look="quiet"
        aria-label={stopLabel}
        waits={stopping.busy}
        onClick={() => stopping.run('stop', onStop, stopLabel)}
      >
        {t(stopping.busy ? 'thread.bgStrip.stopping' : 'thread.bgStrip.stop')}
      </Key>
      <ActionNote of={stopping} testId="bg-task-error" />
    </li>
  );
}

/** The agents and commands that still run after a turn, each with a stop key. */
export function BackgroundTasksStrip({ session, background }: { session: string; background: BackgroundWork | null }) {
  const t = useTranslate();
  const [stopped, setStopped] = useState<string[]>([]);
  const tasks = background?.items.filter(({ id }) => !stopped.includes(id)) ?? [];
  if (!tasks.length) return null;
  // The id is added only after the request has succeeded. If it fails, the row stays and the error
  // goes to that row's action.
  const stop = async (id: string) => {
    await stopThreadTask(session, id);
    setStopped((ids) => [...ids, id]);
  };
  return (
    <ul className="bg-strip" data-testid="bg-strip" aria-label={t('thread.bgStrip.label')}>
      <SortedKeys>
        {tasks.map((task) => (
          <TaskRow key={task.id} task={task} onStop={() => stop(task.id)} />
        ))}
      </SortedKeys>
    </ul>
  );
}
