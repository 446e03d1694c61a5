import { useState } from 'react';
import { AutoGrowLine } from '~/composer/box/AutoGrowLine';
import { useTranslate } from '~/i18n/runtime';
import { appendWords } from '~/shell/controls/mic/appendWords';
import { DictateButton } from '~/shell/controls/mic/DictateButton';
import { SendButton } from '~/shell/controls/SendButton';

/** A line for a message to a background agent. `onSend` resolves to whether it was sent; if not, the words stay. */
export function AgentMessageForm({ busy, onSend }: { busy: boolean; onSend: (words: string) => Promise<boolean> }) {
  const t = useTranslate();
  const [text, setText] = useState('');
  const label = t('agents.messagePlaceholder');
  const isEmpty = text.trim() === '';

  const send = async () => {
    if (busy || isEmpty || !(await onSend(text.trim()))) return;
    // What was typed while the request ran is kept.
    setText((now) => (now.startsWith(text) ? now.slice(text.length).trimStart() : now));
  };
  return (
    <div className="agent-form">
      <AutoGrowLine
        value={text}
        maxLength={4_000}
        placeholder={label}
        aria-label={label}
        enterKeyHint="send"
        onChange={(event) => setText(event.target.value)}
        onEnter={send}
      />
      <DictateButton asKey keepMarks prompt={label} onHeard={(words) => setText((now) => appendWords(now, words))} />
      <SendButton label={t('agents.send')} disabled={isEmpty} waits={busy} onClick={send} />
    </div>
  );
}
