import { useState } from 'react';
import { AutoGrow } from '~/composer/box/AutoGrow';
import { isComposing } from '~/composer/box/isComposing';
import { useComposer } from '~/composer/useComposer';
import { WaitingWords } from '~/conversation/rows/ReplyStrip';
import { captureToOrg } from '~/core/api/organiser/org';
import { statusOf } from '~/core/model/apiError';
import { haveSameWords } from '~/core/model/sharedFiles';
import { serviceServerFor } from '~/core/net/routing/serviceServers';
import { shortQuote } from '~/core/notices/lateNews';
import { currentServerBase } from '~/core/servers/serverBase';
import { boxOf, useBoxTarget } from '~/core/sessions/drafts/box';
import type { ReplyTarget } from '~/core/sessions/drafts/drafts';
import { sendAside } from '~/core/sessions/sends/sends';
import { useTranslate } from '~/i18n/runtime';
import { useLateFailure } from '~/lib/async/lateFailure';
import { toError } from '~/lib/async/toError';
import type { Action } from '~/lib/async/useAction';
import { useStore } from '~/lib/store';
import { inboxView, noteAdded } from '~/organiser/agenda/orgLists';
import { DictateButton } from '~/shell/controls/mic/DictateButton';
import { SendButton } from '~/shell/controls/SendButton';
import { preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Pill } from '~/shell/ui/Pill';
import { addHeard, draftKey, noteReturned } from './captureDraft';
import './capture.css';

const maxRows = 6;

const kinds = {
  todo: { label: 'org.kindTodo', placeholder: 'org.captureTodoPlaceholder', done: 'org.captureAdded' },
  note: { label: 'org.kindNote', placeholder: 'org.captureNotePlaceholder', done: 'org.captureNoted' },
} as const;
type Kind = keyof typeof kinds;

/** Stays with the words, also through a reload and a refusal. */
const targetOf = (kind: Kind): ReplyTarget | null => (kind === 'note' ? { id: '', text: '', action: 'note' } : null);

/** The last one that was sent. The next one waits for its answer. */
let lastSent: Promise<unknown> = Promise.resolve();

/** Sends what is in the box, after all that was sent before, and says how that went. */
function useCapture(onCaptured: () => void) {
  const t = useTranslate();
  const [outcome, setOutcome] = useState<Partial<Pick<Action, 'error' | 'note'>>>({});
  const begin = useLateFailure();

  const send = async (kind: Kind) => {
    const box = boxOf(draftKey);
    const message = box.text().trim();
    if (!message) return;
    const report = begin(shortQuote(message), 'send');
    setOutcome({});
    const server = serviceServerFor('/org', 'chosen') ?? currentServerBase();
    const turn = lastSent;
    let isOffline = false;
    const sending = sendAside(draftKey, { text: message, replyTo: targetOf(kind) ?? undefined }, async () => {
      await turn;
      isOffline = !navigator.onLine;
      return captureToOrg(message, kind, { server });
    });
    lastSent = sending.catch(() => {});
    // The next one is of the same kind.
    box.setTarget(targetOf(kind));
    try {
      const entry = await sending;
      if (entry?.title) noteAdded(inboxView, server, entry);
      report.worked();
      // The refusal of an earlier one stays until the user sends something again.
      setOutcome((now) => (now.error ? now : { note: t(kinds[kind].done) }));
      onCaptured();
    } catch (thrown) {
      if (haveSameWords(box.text(), message)) {
        // The user may have chosen another kind since, for what comes next.
        box.setTarget(targetOf(kind));
        noteReturned(targetOf(kind));
      }
      const isUnknown = statusOf(thrown) === 0 && !isOffline;
      const maybeSent = t('thread.maybeSent');
      const error = isUnknown ? new Error(maybeSent, { cause: thrown }) : toError(thrown);
      // Whoever took the one that may have arrived for a refused one would make a second one of it.
      setOutcome((now) => (now.error?.message === maybeSent ? now : { error }));
      report.failed(error);
      if (isUnknown) onCaptured();
    }
  };
  return { outcome, send };
}

/** Takes to-dos and notes for the inbox, typed or dictated. */
export function CaptureBox({ onCaptured }: { onCaptured: () => void }) {
  const t = useTranslate();
  const { text: words } = useComposer(draftKey);
  const text = useStore(words);
  const kind: Kind = useBoxTarget(draftKey)?.action === 'note' ? 'note' : 'todo';
  const { outcome, send } = useCapture(onCaptured);
  return (
    <div className="capture">
      <div className="capture-waiting">
        <WaitingWords draftKey={draftKey} />
      </div>
      <ActionNote of={outcome} />
      <div className="capture-form">
        <AutoGrow
          value={text}
          maxRows={maxRows}
          placeholder={t(kinds[kind].placeholder)}
          aria-label={t('org.capture')}
          enterKeyHint="enter"
          onChange={(event) => words.set(event.target.value)}
          onKeyDown={(event) => {
            if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey) || isComposing(event)) return;
            event.preventDefault();
            void send(kind);
          }}
        />
        <div className="capture-keys">
          {/* biome-ignore lint/a11y/useSemanticElements: no form, so no fieldset */}
          <div className="pills" role="group" aria-label={t('org.captureKind')}>
            {(Object.keys(kinds) as Kind[]).map((one) => (
              <Pill
                key={one}
                on={one === kind}
                onPointerDownCapture={preventWhileKeyboardUp}
                onClick={() => boxOf(draftKey).setTarget(targetOf(one))}
              >
                {t(kinds[one].label)}
              </Pill>
            ))}
          </div>
          <DictateButton
            asKey
            keepMarks
            prompt={t('org.capture')}
            onHeard={(heard) => addHeard(heard, targetOf(kind))}
          />
          <SendButton
            label={t('org.capture')}
            disabled={text.trim() === ''}
            onPointerDownCapture={preventWhileKeyboardUp}
            onClick={() => send(kind)}
          />
        </div>
      </div>
    </div>
  );
}
