/*
 * Changes how much a thread may disturb: its speech level, silence, mute and reminder. Each change
 * goes through `attempt`, and both the kept row fields and the message come from the server's
 * answer, not from the request alone. Silence and reminders affect each other: a confirmed silence
 * clears a due reminder, and the answer to a reminder may carry a new `quiet` value.
 */
import {
  type QuietChoice,
  setSessionMute,
  setSessionPriority,
  setSessionQuiet,
  setSessionRemind,
} from '~/core/api/conversations/sessionMarks';
import type { Quiet, QuietRule } from '~/core/model/sessionRow';
import { formatHoldTime, muteLabel, quietLabel } from '~/core/sessions/holds/holdLabels';
import { clearDueReminder } from '~/core/sessions/holds/holds';
import { knownSession } from '~/core/sessions/rows/knownSessions';
import { markSeen } from '~/core/sessions/seen/seen';
import { formatSentence } from '~/i18n/formatSentence';
import { type TextKey, translate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { type ActionResult, attempt } from './attempt';

/**
 * `said` is for a level that was chosen itself, `follows` for one that comes from the default.
 */
const levels: Partial<Record<string, { said: TextKey; follows: TextKey }>> = {
  interrupt: { said: 'thread.saidInterrupt', follows: 'thread.followsInterrupt' },
  auto: { said: 'thread.saidAuto', follows: 'thread.followsAuto' },
  pocket: { said: 'thread.saidPocket', follows: 'thread.followsPocket' },
  normal: { said: 'thread.saidNormal', follows: 'thread.followsNormal' },
  quiet: { said: 'thread.saidQuiet', follows: 'thread.followsQuiet' },
};

/** Chooses how much of a thread is read aloud by itself: a speech level, or "default". */
export const setSpeechLevel = (session: string, level: string): Promise<ActionResult> =>
  attempt({
    session,
    async send() {
      const answer = await setSessionPriority(session, level);
      // "default" names no level, so the row's fallback stands in for it: with a fallback of
      // "quiet", `level` becomes "quiet". If the row or its fallback is unknown, it becomes an
      // empty string.
      const applies = answer.level === 'default' ? knownSession(session)?.speech_fallback?.level : answer.level;
      return { ...answer, level: applies ?? '' };
    },
    // `own` is the answer's field here and hides the imported lookup function, which `say` uses.
    keep: ({ priority, level, own }) => ({ priority, speech: level, speech_own: own }),
    say(answer) {
      // The answer picks the level and the request picks the wording: asking for "default" with a
      // fallback of "auto" gives `thread.followsAuto`, asking for "auto" gives `thread.saidAuto`.
      // A level that isn't listed gives an empty message.
      const text = own(levels, answer.level)?.[level === 'default' ? 'follows' : 'said'];
      return text ? translate(text) : '';
    },
    failed: 'thread.notChanged',
  });

/**
 * With a rule, a missing `quiet` differs from null: missing gives just the rule's name, null says
 * that the thread is awake under the rule. Without a rule, both mean that the silence has ended.
 */
function quietMessage(quiet: Quiet | null | undefined, rule: QuietRule | null): string {
  if (rule) {
    const name = rule.label ?? '';
    if (quiet === undefined) return formatSentence(name);
    if (!quiet) return translate('thread.quietRuleAwake', { rule: name });
    return formatSentence(name, formatSentence(quietLabel(translate, { until: quiet.until, rule })));
  }
  if (!quiet) return translate('thread.quietEnded');
  // Null means a silence without an end, so it has to be caught before the time is formatted.
  if (quiet.until === null) return translate('thread.quietSaidOff');
  return translate('thread.quietSaid', { time: formatHoldTime(quiet.until) });
}

/** Silences a thread's notifications from `at` on, or ends that. A due reminder would end the silence at once, so it goes. */
export const quietSession = (session: string, choice: QuietChoice, at?: number): Promise<ActionResult> =>
  attempt({
    session,
    send: () => setSessionQuiet(session, choice, at),
    keep(fields) {
      if (fields.quiet) void clearDueReminder(session);
      return fields;
    },
    say: ({ quiet, quiet_rule }) => quietMessage(quiet, quiet_rule),
    failed: 'thread.notChanged',
  });

/** Mutes a thread until a time, or without an end (null); false unmutes it. */
export const muteSession = (session: string, until: number | null | false): Promise<ActionResult> =>
  attempt({
    session,
    send: () => setSessionMute(session, until),
    // A missing value becomes an explicit false, so the row gets a definite unmuted state.
    keep: ({ muted }) => ({ muted: muted || false }),
    say: ({ muted }) => (muted ? formatSentence(muteLabel(translate, muted)) : translate('thread.unmuted')),
    failed: 'thread.notChanged',
  });

/** Sets a reminder for a thread, or clears it (null). Until then the thread sorts as if last active at `held`. */
export const remindSession = (session: string, at: number | null, held?: number): Promise<ActionResult> =>
  attempt({
    session,
    show: at === null ? {} : { remind: { at, held } },
    // The request expresses clearing as false, where callers pass null.
    send: () => setSessionRemind(session, at ?? false, held),
    // Only a reminder that the server confirms marks the thread as seen. `quiet` is passed on only
    // if the answer has it, null included, so that an answer without it adds no such field.
    keep({ remind, reminded, quiet }) {
      if (remind) markSeen(session);
      return { remind, reminded, ...(quiet !== undefined && { quiet }) };
    },
    say: ({ remind }) =>
      remind ? translate('thread.remindSet', { time: formatHoldTime(remind.at) }) : translate('thread.remindCancelled'),
    failed: 'thread.notChanged',
  });
