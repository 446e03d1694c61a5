import type { ContextUse } from '~/core/thread/state';
import type { Translate } from '~/i18n/runtime';

/** From here the sheet offers to compact. */
export const contextCompactPercent = 60;
/** From here the meter warns, and the sheet also offers a new chat. */
export const contextFullPercent = 80;

export const contextPercent = ({ used, window }: ContextUse) =>
  Math.min(100, Math.round((100 * used) / Math.max(1, window)));

const inThousands = (tokens: number) => `${Math.round(tokens / 1_000)}k`;

export const contextHint = (t: Translate, { used, window }: ContextUse) =>
  t('thread.contextHint', { used: inThousands(used), window: inThousands(window) });

const handoffPath = (session: string) => `~/.cache/mivora/handoff-${session.slice(0, 8)}.md`;

/** Asks a session to write the note that its successor starts from. Agents read these texts, so they are English. */
export const handoffRequest = (session: string) =>
  'Write a handoff note so a fresh session can continue this work: the task in hand, the decisions made, what is done ' +
  'and what is not yet committed or deployed, and the next steps. ' +
  `Save it to ${handoffPath(session)} (make the folder if needed) and reply in one line once it is written.`;

/** The successor's first message. */
export const handoffContinuation = (session: string, title: string) =>
  `Continue the work of the thread "${title}" (session ${session}). ` +
  `Its handoff note is ${handoffPath(session)}: read it first. ` +
  'If it is not there yet, that session is still writing it: wait a minute and look again.';
