/*
 * Turns entries of the slots report into translated phrases for the slot lists. `holderText`
 * builds on `slotReasonText` and joins its parts with dots, `bumpedText` covers paused threads,
 * and `bumpedTitle` looks for a title among the report's other entries.
 */
import type { SlotsReport } from '~/core/api/conversations/conversations';
import type { Translate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';

type Holder = SlotsReport['holders'][number];

const plainReasons = { low: 'thread.slots.low', starting: 'thread.slots.starting', idle: 'thread.slots.idle' } as const;
const speechNotes = { quiet: 'thread.slots.quiet', interrupt: 'thread.slots.interrupt' } as const;

function slotReasonText(t: Translate, { run_now, reason, detail }: Holder): string {
  // Comes before the reasons, so a run-now turn is described as such whatever its reason is.
  if (run_now) return t('thread.slots.runNowTurn');
  if (reason === 'card') {
    // An empty detail, `question` and `permission` give the question text; any other detail is
    // shown as a tool's name.
    const namesTool = !['', 'question', 'permission'].includes(detail);
    return namesTool ? t('thread.slots.tool', { tool: detail }) : t('thread.slots.question');
  }
  if (reason === 'command') return t('thread.slots.command', { command: detail || '…' });
  // A detail of `3` gives 3, while an empty, zero or non-numeric one gives 1.
  if (reason === 'tasks') return t('thread.slots.tasks', { count: Number(detail) || 1 });
  return t(own(plainReasons, reason) ?? 'thread.slots.working');
}

/** Why a thread holds a slot, and how soon it would be paused for another. */
export function holderText(t: Translate, holder: Holder): string {
  // Left out for a run-now turn; a speech value without a note adds nothing.
  const speechNote = !holder.run_now && own(speechNotes, holder.speech);
  const parts = [slotReasonText(t, holder), speechNote && t(speechNote), holder.next && t('thread.slots.next')];
  return parts.filter(Boolean).join(' · ');
}

/** Why a thread was paused to make room. */
export function bumpedText(t: Translate, { why, for_from }: SlotsReport['bumped'][number]): string {
  if (why === 'quiet') return t('thread.slots.bumpedQuiet');
  return t(for_from === 'speech' ? 'thread.slots.bumpedSpeech' : 'thread.slots.bumped');
}

/** The title that the report gives a paused thread elsewhere. */
export const bumpedTitle = ({ holders, held }: SlotsReport, session: string): string | undefined =>
  [...holders, ...held].find((entry) => entry.session === session && entry.title)?.title;
