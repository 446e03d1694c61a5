/*
 * Runs one pattern over a message's text as soon as it is shown, and displays what comes back. The
 * panel goes from a busy hint to either the resulting text or a note of the failure. A text can
 * also be spoken, through the server of the message's session, and that action keeps its own state
 * and error.
 */
import { X } from 'lucide-react';
import { useState } from 'react';
import { type ReplyPattern, runPattern } from '~/core/api/conversations/patterns';
import { sayText } from '~/core/api/speech/speech';
import { serverOf } from '~/core/net/routing/threadServers';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';

interface PatternPanelProps {
  pattern: ReplyPattern;
  session: string;
  /** The message's text. */
  text: string;
  /**
   * The panel never closes by itself; this is called by its close key alone.
   */
  onClose: () => void;
}

/** Runs a pattern over one message, such as "Explain", and shows the result under it. */
export function PatternPanel({ pattern: { name, label }, session, text, onClose }: PatternPanelProps) {
  const t = useTranslate();
  // Undefined while the pattern runs, which shows the busy hint. A result without text counts as
  // failed, and the note gives its error, or "no answer" if it has none.
  const result = useLoad(name, () => runPattern({ session, pattern: name, text })).data;
  // Disables the speak key once the text was accepted for speaking.
  const [said, setSaid] = useState(false);
  const speaking = useAction({ quiet: true });
  // `said` takes what `run` resolves to: after true the key stays disabled, after false it can be
  // pressed again.
  const speak = async (words: string) => setSaid(await speaking.run('speak', () => sayText(words, serverOf(session))));
  const close = t('thread.pattern.close');
  return (
    <div className="msg-pattern" role="note" aria-live="polite" data-testid="msg-pattern">
      <div className="msg-pattern-head">
        <strong>{label}</strong>
        {result?.text && (
          <Key
            look="quiet"
            className="chip-undo-key"
            data-testid="msg-pattern-speak"
            disabled={said}
            waits={speaking.busy}
            onClick={() => speak(result.text ?? '')}
          >
            <span aria-hidden="true">{'▶\uFE0E'}</span> {t('thread.pattern.speak')}
          </Key>
        )}
        <Key
          look="icon"
          className="skey"
          data-testid="msg-pattern-close"
          aria-label={close}
          title={close}
          onClick={onClose}
        >
          <X size="1em" aria-hidden="true" />
        </Key>
      </div>
      {!result && <p className="hint">{t('thread.pattern.busy', { label })}</p>}
      {result?.text && <p data-testid="msg-pattern-text">{result.text}</p>}
      <ActionNote of={speaking} />
      {result && !result.text && (
        <Note failed>{t('thread.pattern.failed', { label, why: result.error || 'no answer' })}</Note>
      )}
    </div>
  );
}
