import { Check, Copy, TriangleAlert } from 'lucide-react';
import { useTranslate } from '~/i18n/runtime';
import { useTimedState } from '~/lib/clock';
import { announce } from '~/lib/dom/announce';
import { copyText } from '~/lib/dom/copyText';
import { failureMs } from '~/lib/dom/visibility';
import { Key } from '~/shell/ui/Key';

const copiedMs = 2_000;
const icons = { idle: Copy, copied: Check, failed: TriangleAlert };

interface CopyKeyProps {
  /** What goes to the clipboard. */
  text: string;
  /** In place of "Copy". */
  label?: string;
  /** With "icon" the label is only the key's name and tooltip. */
  look?: 'plain' | 'primary' | 'quiet' | 'icon';
}

/** Copies a text, and says for a moment whether that worked. */
export function CopyKey({ text, label, look }: CopyKeyProps) {
  const t = useTranslate();
  const [state = 'idle', setState] = useTimedState<'copied' | 'failed'>((result) =>
    result === 'failed' ? failureMs : copiedMs,
  );
  const labels = { idle: label ?? t('device.copy'), copied: t('device.copied'), failed: t('thread.copyFailed') };
  const copy = async () => {
    const result = (await copyText(text)) ? 'copied' : 'failed';
    setState(result);
    announce(labels[result]);
  };
  const Icon = icons[state];
  const name = look === 'icon' ? labels[state] : undefined;
  return (
    <Key look={look} aria-label={name} title={name} onClick={copy}>
      <Icon size="1.1em" aria-hidden />
      {look !== 'icon' && labels[state]}
    </Key>
  );
}
