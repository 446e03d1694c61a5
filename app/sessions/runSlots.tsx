import { useState } from 'react';
import { Link } from 'react-router';
import { fetchRunSlots, type SlotsReport } from '~/core/api/conversations/conversations';
import { threadPath } from '~/core/net/links/threadLinks';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { serverOf } from '~/core/net/routing/threadServers';
import type { ServerInUse } from '~/core/servers/pairings';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { usePoller } from '~/lib/async/poller';
import { useAction } from '~/lib/async/useAction';
import { own } from '~/lib/data/records';
import { dotted } from '~/lib/text';
import { Key } from '~/shell/ui/Key';
import './runSlots.css';

const slotsPollMs = 15_000;

/** A server's run slots; undefined until it has answered. */
function useSlots(server: string): SlotsReport | undefined {
  const [report, setReport] = useState<SlotsReport>();
  const poll = async (signal: AbortSignal) => {
    const answer = await fetchRunSlots(signal, server);
    if (!signal.aborted) setReport(answer);
  };
  usePoller(poll, () => slotsPollMs, { restart: [server], whileHidden: true });
  return report;
}

type Holder = SlotsReport['holders'][number];

const plainReasons = { low: 'thread.slots.low', starting: 'thread.slots.starting', idle: 'thread.slots.idle' } as const;
const speechNotes = { quiet: 'thread.slots.quiet', interrupt: 'thread.slots.interrupt' } as const;

function slotReasonText(t: Translate, { run_now, reason, detail }: Holder): string {
  if (run_now) return t('thread.slots.runNowTurn');
  if (reason === 'card') {
    const namesTool = !['', 'question', 'permission'].includes(detail);
    return namesTool ? t('thread.slots.tool', { tool: detail }) : t('thread.slots.question');
  }
  if (reason === 'command') return t('thread.slots.command', { command: detail || '…' });
  if (reason === 'tasks') return t('thread.slots.tasks', { count: Number(detail) || 1 });
  return t(own(plainReasons, reason) ?? 'thread.slots.working');
}

/** Why a thread holds a slot, and how soon it would be paused for another. */
function holderText(t: Translate, holder: Holder): string {
  const speechNote = !holder.run_now && own(speechNotes, holder.speech);
  const parts = [slotReasonText(t, holder), speechNote && t(speechNote), holder.next && t('thread.slots.next')];
  return parts.filter(Boolean).join(' · ');
}

/** Why a thread was paused to make room. */
function bumpedText(t: Translate, { why, for_from }: SlotsReport['bumped'][number]): string {
  if (why === 'quiet') return t('thread.slots.bumpedQuiet');
  return t(for_from === 'speech' ? 'thread.slots.bumpedSpeech' : 'thread.slots.bumped');
}

/** The title that the report gives a paused thread elsewhere. */
const bumpedTitle = ({ holders, held }: SlotsReport, session: string): string | undefined =>
  [...holders, ...held].find((entry) => entry.session === session && entry.title)?.title;

function ThreadLink({ session, title }: { session: string; title?: string }) {
  const t = useTranslate();
  return (
    <Link to={threadPath(session)} state={title ? { title } : undefined}>
      {title || t('thread.slots.untitled')}
    </Link>
  );
}

interface SlotHoldersProps {
  slots: SlotsReport;
  /** This thread is not listed as paused. */
  here?: string;
  /** What the server is called, where there are several. */
  server?: string;
}

/** Who holds a server's run slots, and who was paused for them. */
function SlotHolders({ slots, here, server }: SlotHoldersProps) {
  const t = useTranslate();
  const heading = dotted(server, t('thread.slots.heading', { live: slots.live, max: slots.max }));
  const paused = slots.bumped.filter(({ session }) => session !== here);
  return (
    <section className="slot-holders" aria-label={heading} data-testid="slot-holders">
      <p>{heading}</p>
      <ul>
        {slots.holders.map((holder) => (
          <li key={holder.session} data-testid="slot-holder" data-reason={holder.reason}>
            <ThreadLink session={holder.session} title={holder.title} /> — {holderText(t, holder)}
          </li>
        ))}
      </ul>
      {paused.length > 0 && (
        <>
          <p>{t('threads.slotsPaused')}</p>
          <ul>
            {paused.map((entry) => (
              <li key={entry.session} data-testid="slot-bumped">
                <ThreadLink session={entry.session} title={entry.title || bumpedTitle(slots, entry.session)} /> —{' '}
                {bumpedText(t, entry)}
              </li>
            ))}
          </ul>
        </>
      )}
    </section>
  );
}

/** The mark of a message that waits for a free run slot: who holds the slots, and the key that runs it now. */
export function SlotWait({ session, onRunNow }: { session: string; onRunNow?: () => Promise<void> }) {
  const t = useTranslate();
  const slots = useSlots(serverOf(session));
  // Who asks says how it went.
  const moving = useAction({ quiet: true });
  const held = slots?.held.find((entry) => entry.session === session);
  const bumped = slots?.bumped.find((entry) => entry.session === session);
  const goesFirst = held?.slot === 'high';
  return (
    <div className="slot-wait" role="status" data-testid="slot-wait">
      <span>{t('thread.heldBusy')}</span>
      {goesFirst && (
        <p data-testid="slot-marked">
          {t(held.slot_from === 'speech' ? 'thread.slots.speechRunsNow' : 'thread.slots.marked')}
        </p>
      )}
      {!goesFirst && onRunNow && (
        <Key
          data-testid="run-now"
          title={t('thread.runNowTitle')}
          busy={moving.busy}
          onClick={() => moving.run('run', onRunNow)}
        >
          {t('thread.runNow')}
        </Key>
      )}
      {bumped && <p>{bumpedText(t, bumped)}</p>}
      {slots && slots.holders.length > 0 && <SlotHolders slots={slots} here={session} />}
    </div>
  );
}

/** It has no name here if it is the only one. */
type Server = Pick<ServerInUse, 'base' | 'name'>;

function ServerReasons({ base, name }: Server) {
  const slots = useSlots(base);
  if (!slots?.holders.length) return null;
  return (
    <div className="queued-reasons" data-testid="queued-reasons">
      <SlotHolders slots={slots} server={name} />
    </div>
  );
}

/** The threads that hold the run slots for which the queued ones of some servers wait. */
export const QueuedReasons = ({ servers }: { servers: Server[] }) =>
  servers.map(({ base, name }) => <ServerReasons key={serverKeyAt(base)} base={base} name={name} />);
