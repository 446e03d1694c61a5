import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { closePane } from '~/core/api/server/panes';
import { TextWithLinks, WebLink } from '~/devices/WebLink';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { copyText } from '~/lib/dom/copyText';
import { BusyKey } from '~/shell/ui/BusyKey';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { PaneKeys } from './PaneKeys';
import { splitScreenLinks, spotSignIn } from './spotSignIn';
import { usePaneScreen } from './usePaneScreen';
import './terminal.css';

/** The window closes even if the server doesn't say that the command has ended. */
const closeLimitMs = 8_000;

interface SetupWindowProps {
  /** The server's id of the terminal. */
  pane: string;
  /** The server that runs it; the current one by default. */
  at?: string;
  label: string;
  /** Called after the terminal was closed on the server, or that failed. */
  onClose: () => void;
}

function SignInOffer({ url, code }: { url: string; code: string }) {
  const t = useTranslate();
  const [copied, setCopied] = useState('');
  const copy = async () => {
    if (code && (await copyText(code))) setCopied(code);
  };
  return (
    <div className="pane-sign-in">
      {code && (
        <Key title={t('org.windowCopyCode')} onClick={copy}>
          <code>{code}</code>
          <span className="hint">{t(copied === code ? 'org.windowCopied' : 'org.windowCopyCode')}</span>
        </Key>
      )}
      {url && (
        <WebLink url={url} className="key primary" onOpen={copy}>
          {t(code ? 'org.windowOpenWithCode' : 'org.windowOpen')}
        </WebLink>
      )}
    </div>
  );
}

function Pane({ pane, at, label, onClose }: SetupWindowProps) {
  const t = useTranslate();
  const { screen, error } = usePaneScreen(pane, at);
  // Stays until the next press, however many polls succeed meanwhile.
  const [pressError, setPressError] = useState('');
  const closing = useAction();
  const frame = useRef<HTMLElement>(null);
  const output = useRef<HTMLPreElement>(null);
  const done = screen?.done === true;
  const { url, code } = spotSignIn(screen && !done ? screen.lines : []);
  const hasCode = code !== '';

  // biome-ignore lint/correctness/useExhaustiveDependencies: a code that turns up must be seen at once
  useEffect(() => void frame.current?.scrollIntoView({ behavior: 'smooth', block: 'start' }), [hasCode]);
  useLayoutEffect(() => {
    if (screen && output.current) output.current.scrollTop = output.current.scrollHeight;
  }, [screen]);

  const close = () => closing.run('close', () => closePane(pane, { at, limitMs: closeLimitMs }).then(onClose, onClose));

  return (
    <section ref={frame} className="setup-window" aria-label={label} data-testid="setup-window">
      <header>
        <h2>{label}</h2>
        {done && (
          <Note failed={screen.exit !== 0}>
            {screen.exit === 0 ? t('org.windowFinished') : t('org.windowFailed', { code: String(screen.exit ?? '?') })}
          </Note>
        )}
        <BusyKey look={done ? 'primary' : 'plain'} busy={closing.busy} onClick={close}>
          {t(done ? 'org.windowDone' : 'org.windowStop')}
        </BusyKey>
      </header>
      {screen?.cmd && <code className="hint">{screen.cmd}</code>}
      {(url || code) && <SignInOffer url={url} code={code} />}
      <p className="hint">{t('org.windowScrollHint')}</p>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, which a keyboard must be able to do */}
      <pre ref={output} tabIndex={0}>
        {screen ? <TextWithLinks parts={splitScreenLinks(screen.lines)} /> : t('org.windowStarting')}
      </pre>
      {(pressError || error) && <Note failed>{pressError || error}</Note>}
      {!done && <PaneKeys pane={pane} at={at} onError={setPressError} />}
    </section>
  );
}

/** The live screen of a command that runs in a terminal of the server, with a line to type into it. */
export const SetupWindow = (props: SetupWindowProps) => <Pane key={props.pane} {...props} />;
