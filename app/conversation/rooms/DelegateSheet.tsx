/*
 * Loads the agents that can take over a room and lets the user pick one, a mode and a length of
 * time. The choices start from the delegation now active, if there is one, and are checked against
 * the loaded agents on each render. Confirming starts the delegation on the server, then closes
 * the sheet and passes the result to the page's shared delegation state.
 */
import { useState } from 'react';
import { type ThreadSheetProps, useThreadPage } from '~/conversation/context/pageContext';
import { fetchDelegate, startDelegate } from '~/core/api/conversations/groups';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import type { Id } from '~/lib/data/fields';
import { Sheet } from '~/shell/overlay/Sheet';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { ChoiceList } from '~/shell/ui/rows/ChoiceList';
import { Section } from '~/shell/ui/rows/Section';

/**
 * Zero hours means no set end: the agent answers until the user takes the chat back.
 */
const delegateLengths = [
  { hours: 1, label: 'thread.delegate.hour' },
  { hours: 24, label: 'thread.delegate.day' },
  { hours: 0, label: 'thread.delegate.untilBack' },
] as const;

/**
 * Draft is offered for every agent, send only for one whose send flag is set.
 */
const modes = [
  { mode: 'draft', label: 'thread.delegate.draft', hint: 'thread.delegate.draftNote', testId: 'delegate-draft' },
  { mode: 'send', label: 'thread.delegate.send', hint: 'thread.delegate.sendNote', testId: 'delegate-send' },
] as const;

/** Hands a room to an agent: which one, how it answers, and for how long. */
export function DelegateSheet({ onClose }: ThreadSheetProps<'delegate'>) {
  const t = useTranslate();
  const { session, title, delegation, showNote } = useThreadPage();
  const current = delegation.active;
  // Stays undefined when no agent is active, and the first loaded agent is then used.
  const [chosenAgent, setAgent] = useState(current?.agent);
  // Anything but an active "send" starts as draft, so sending has to be chosen on purpose.
  const [chosenMode, setMode] = useState<'draft' | 'send'>(current?.mode === 'send' ? 'send' : 'draft');
  // An active delegation without an end starts at 0. One with an end, or none at all, starts at
  // 24; the time remaining is not carried over.
  const [hours, setHours] = useState(current && !current.until ? 0 : 24);
  const load = useLoad(session, (signal) => fetchDelegate(session, signal));
  const handing = useAction();

  const agents = load.data?.agents ?? [];
  // Falls back to the first agent when the chosen id is not in the list. While loading, or with an
  // empty list, there is no agent, and both the choices and the confirming key stay hidden.
  const agent = agents.find(({ id }) => id === chosenAgent) ?? agents[0];
  // Worked out on each render instead of resetting chosenMode. If the user picks send, then an
  // agent that cannot send, the mode is draft; going back to the first agent brings send back.
  const mode = agent?.send ? chosenMode : 'draft';

  // Takes the id from the key that was pressed, since agent may be undefined here.
  const handTo = (id: Id) =>
    handing.run('hand', async () => {
      // If this rejects, the lines below are skipped, so the sheet stays open with the choices
      // intact and shows the error.
      const { delegate, why } = await startDelegate({ session, agent: id, mode, hours });
      onClose();
      // The answer may hold no delegate, only a reason. Both go to the page, but the success note
      // needs a delegate.
      delegation.set(delegate, why);
      if (delegate) showNote({ text: t('thread.delegate.done', { name: delegate.name }) });
    });
  return (
    <Sheet label={t('thread.delegate.title')} testId="delegate-sheet" hint={title} onClose={onClose}>
      <p>{t('thread.delegate.note')}</p>
      <LoadState
        of={load}
        empty={!agent && t('thread.delegate.none')}
        emptyTestId="delegate-none"
        errorText={(why) => t('thread.delegate.loadFailed', { why })}
        errorTestId="delegate-error"
      />
      {agent && (
        <>
          <Section>
            <ChoiceList
              label={t('thread.delegate.agent')}
              testId="delegate-agents"
              value={agent.id}
              options={agents.map(({ id, name, role }) => ({
                value: id,
                label: name,
                hint: role,
                testId: 'delegate-agent',
              }))}
              onChange={setAgent}
            />
            <ChoiceList
              label={t('thread.delegate.mode')}
              testId="delegate-modes"
              value={mode}
              options={modes
                .filter((one) => one.mode === 'draft' || agent.send)
                .map((one) => ({ value: one.mode, label: t(one.label), hint: t(one.hint), testId: one.testId }))}
              onChange={setMode}
            />
            <ChoiceList<number>
              label={t('thread.delegate.for')}
              testId="delegate-hours"
              value={hours}
              options={delegateLengths.map((one) => ({ value: one.hours, label: t(one.label) }))}
              onChange={setHours}
            />
          </Section>
          <p className="hint" data-testid="delegate-reads">
            {t('thread.delegate.reads', { name: agent.name })}
          </p>
        </>
      )}
      {handing.error && (
        <Note failed testId="delegate-error">
          {t('thread.delegate.failed', { why: handing.error.message })}
        </Note>
      )}
      <KeyRow>
        <Key onClick={onClose}>{t('common.cancel')}</Key>
        {agent && (
          <Key look="primary" data-testid="delegate-go" waits={handing.busy} onClick={() => handTo(agent.id)}>
            {t('thread.delegate.go', { name: agent.name })}
          </Key>
        )}
      </KeyRow>
    </Sheet>
  );
}
