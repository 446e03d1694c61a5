import { AutoGrow } from '~/composer/box/AutoGrow';
import { isComposing } from '~/composer/box/isComposing';
import { useComposer } from '~/composer/useComposer';
import { WaitingWords } from '~/conversation/rows/ReplyStrip';
import { captureToOrg } from '~/core/api/organiser/org';
import { serviceServerFor } from '~/core/net/routing/serviceServers';
import { shortQuote } from '~/core/notices/lateNews';
import { currentServerBase } from '~/core/servers/serverBase';
import { boxOf, useBoxTarget } from '~/core/sessions/drafts/box';
import type { ReplyTarget } from '~/core/sessions/drafts/drafts';
import { sendAside } from '~/core/sessions/sends/sends';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useStore } from '~/lib/store';
import { inboxView, noteAdded } from '~/organiser/agenda/orgLists';
import { appendWords } from '~/shell/controls/mic/appendWords';
import { DictateButton } from '~/shell/controls/mic/DictateButton';
import { SendButton } from '~/shell/controls/SendButton';
import { preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Pill } from '~/shell/ui/Pill';
import './capture.css';

const draftKey = '(capture)';
const maxRows = 6;

const kinds = {
  todo: { label: 'org.kindTodo', placeholder: 'org.captureTodoPlaceholder', done: 'org.captureAdded' },
  note: { label: 'org.kindNote', placeholder: 'org.captureNotePlaceholder', done: 'org.captureNoted' },
} as const;
type Kind = keyof typeof kinds;

/** Stays with the words, also through a reload and a refusal. */
const targetOf = (kind: Kind): ReplyTarget | null => (kind === 'note' ? { id: '', text: '', action: 'note' } : null);

/** Takes a to-do or a note for the inbox, typed or dictated. */
export function CaptureBox({ onCaptured }: { onCaptured: () => void }) {
  const t = useTranslate();
  const { text: words } = useComposer(draftKey);
  const text = useStore(words);
  const kind: Kind = useBoxTarget(draftKey)?.action === 'note' ? 'note' : 'todo';
  const action = useAction();
  const isEmpty = text.trim() === '';
  const choose = (next: Kind) => boxOf(draftKey).setTarget(targetOf(next));

  const send = () => {
    if (action.busy || isEmpty) return;
    const message = text.trim();
    void action.run(
      'send',
      async () => {
        const server = serviceServerFor('/org', 'chosen') ?? currentServerBase();
        const outgoing = { text: message, replyTo: targetOf(kind) ?? undefined };
        const sending = sendAside(draftKey, outgoing, () => captureToOrg(message, kind, { server }));
        // The next one is of the same kind.
        choose(kind);
        const entry = await sending.catch((error) => {
          // The user may have chosen another kind since, for what comes next.
          if (boxOf(draftKey).text() === message) choose(kind);
          throw error;
        });
        if (entry?.title) noteAdded(inboxView, server, entry);
        action.setNote(t(kinds[kind].done));
        onCaptured();
      },
      shortQuote(message),
    );
  };
  return (
    <div className="capture">
      <ActionNote of={action} />
      <WaitingWords draftKey={draftKey} />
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
            send();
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
                onClick={() => choose(one)}
              >
                {t(kinds[one].label)}
              </Pill>
            ))}
          </div>
          <DictateButton
            asKey
            keepMarks
            prompt={t('org.capture')}
            onHeard={(heard) => words.set((now) => appendWords(now, heard))}
          />
          <SendButton
            label={t('org.capture')}
            disabled={isEmpty}
            waits={action.busy}
            onPointerDownCapture={preventWhileKeyboardUp}
            onClick={send}
          />
        </div>
      </div>
    </div>
  );
}
