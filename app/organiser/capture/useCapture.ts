import { useState } from 'react';
import { captureToOrg } from '~/core/api/organiser/org';
import { statusOf } from '~/core/model/apiError';
import { haveSameWords } from '~/core/model/sharedFiles';
import { serviceServer, serviceServerFor } from '~/core/net/routing/serviceServers';
import { isServiceOffline } from '~/core/net/routing/services';
import { shortQuote } from '~/core/notices/lateNews';
import { currentServerBase } from '~/core/servers/serverBase';
import { boxOf } from '~/core/sessions/drafts/box';
import { sendAside } from '~/core/sessions/sends/sends';
import { useTranslate } from '~/i18n/runtime';
import { useLateFailure } from '~/lib/async/lateFailure';
import { toError } from '~/lib/async/toError';
import { inboxView, noteAdded } from '~/organiser/agenda/orgLists';
import { type CaptureKind, chooseKind, draftKey, noteReturned, targetOf } from './captureDraft';

const doneTexts = { todo: 'org.captureAdded', note: 'org.captureNoted' } as const;

/** The last one that was sent. The next one waits for its answer. */
let lastSent: Promise<unknown> = Promise.resolve();

/** Sends what is in the box, after all that was sent before, and says how that went. */
export function useCapture(onCaptured: () => void) {
  const t = useTranslate();
  const [outcome, setOutcome] = useState<{ error?: Error; note?: string }>({});
  const begin = useLateFailure();

  const send = async (kind: CaptureKind) => {
    const message = boxOf(draftKey).text().trim();
    if (!message) return;
    const report = begin(shortQuote(message), 'send');
    setOutcome({});
    const chosen = serviceServerFor('/org', 'chosen') ?? currentServerBase();
    // A server that only stands in for the chosen one gets nothing new.
    const server = isServiceOffline(chosen) ? chosen : serviceServer('/org');
    const previous = lastSent;
    /** Without a connection, it surely hasn't arrived. */
    let wasOffline = false;
    const sending = sendAside(draftKey, { text: message, replyTo: targetOf(kind) ?? undefined }, async () => {
      await previous;
      wasOffline = !navigator.onLine;
      return captureToOrg(message, kind, { server });
    });
    lastSent = sending.catch(() => {});
    // The next one is of the same kind.
    chooseKind(kind);
    try {
      const entry = await sending;
      if (entry?.title) noteAdded(inboxView, server, entry);
      report.worked();
      // The refusal of an earlier one stays until the user sends something again.
      setOutcome((now) => (now.error ? now : { note: t(doneTexts[kind]) }));
      onCaptured();
    } catch (thrown) {
      if (haveSameWords(boxOf(draftKey).text(), message)) noteReturned(kind);
      const isUnknown = statusOf(thrown) === 0 && !wasOffline;
      const maybeSent = t('thread.maybeSent');
      const error = isUnknown ? new Error(maybeSent, { cause: thrown }) : toError(thrown);
      // The refusal of a later one must not hide that an earlier one may have arrived: the user would send it twice.
      setOutcome((now) => (now.error?.message === maybeSent ? now : { error }));
      report.failed(error);
      if (isUnknown) onCaptured();
    }
  };
  return { outcome, send };
}
