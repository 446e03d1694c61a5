import { Check, Copy } from 'lucide-react';
import { useTranslate } from '~/i18n/runtime';
import { useTimedState } from '~/lib/clock';
import { copyText } from '~/lib/dom/copyText';
import { failureMs } from '~/lib/dom/visibility';
import { showDirectionMarks } from '~/lib/text';

interface PrintedProps {
  text: string;
  className?: string;
}

/** Preformatted text that scrolls on its own, also by keyboard. */
export const Printed = ({ text, className }: PrintedProps) => (
  // biome-ignore lint/a11y/noNoninteractiveTabindex: it needs the focus to scroll by keyboard
  <pre className={className} tabIndex={0} translate="no">
    {showDirectionMarks(text)}
  </pre>
);

const copiedMs = 1_500;

const labels = {
  idle: 'composer.copyCode',
  copied: 'composer.copied',
  failed: 'composer.couldNotCopy',
} as const;

/** A block of code with a copy key. */
export function CodeBlock({ code }: { code: string }) {
  const t = useTranslate();
  const [state = 'idle', setState] = useTimedState<'copied' | 'failed'>((result) =>
    result === 'failed' ? failureMs : copiedMs,
  );
  const copy = async () => setState((await copyText(code)) ? 'copied' : 'failed');
  return (
    <div className="code-block">
      <Printed text={code} />
      <button
        type="button"
        className={`code-copy ${state}`}
        aria-label={t(labels[state])}
        title={t(labels[state])}
        onClick={copy}
      >
        {state === 'copied' ? <Check /> : <Copy />}
      </button>
    </div>
  );
}
