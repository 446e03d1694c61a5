import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { AutoGrowLine } from '~/composer/box/AutoGrowLine';
import { closePane, fetchPaneScreen, type PaneScreen, sendPaneKeys } from '~/core/api/server/serverSetup';
import { errorText, statusOf } from '~/core/model/apiError';
import { tellLate } from '~/core/notices/newsList';
import { TextWithLinks, WebLink } from '~/devices/WebLink';
import { useTranslate } from '~/i18n/runtime';
import { useLateFailure } from '~/lib/async/lateFailure';
import { inOrder } from '~/lib/async/oneAtATime';
import { startPoller } from '~/lib/async/poller';
import { toError } from '~/lib/async/toError';
import { useAction } from '~/lib/async/useAction';
import { sameJson } from '~/lib/data/records';
import { copyText } from '~/lib/dom/copyText';
import { scrollMotion } from '~/lib/dom/layout';
import { keepFocus } from '~/shell/gestures/keyboard';
import { BusyKey } from '~/shell/ui/BusyKey';
import { verbatimInput } from '~/shell/ui/Field';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { splitScreenLinks, spotSignIn } from './spotSignIn';
import './terminal.css';

const keys = [
  { key: 'Up', cap: '↑', label: 'org.windowUp' },
  { key: 'Down', cap: '↓', label: 'org.windowDown' },
  { key: 'Left', cap: '←', label: 'org.windowLeft' },
  { key: 'Right', cap: '→', label: 'org.windowRight' },
  { key: 'Space', cap: 'Space', label: 'org.windowSpace' },
  { key: 'Tab', cap: 'Tab', label: 'org.windowTab' },
  { key: 'Enter', cap: '⏎', label: 'org.windowEnter' },
  { key: 'C-c', cap: '^C', label: 'org.windowInterrupt' },
] as const;

interface PaneKeysProps {
  pane: string;
  /** The server that runs the terminal. */
  server: string;
  /** Gets why a press failed; an empty text with the next press. */
  onError: (text: string) => void;
}

/** A line to type into a terminal, and the keys that a phone's keyboard lacks. */
function PaneKeys({ pane, server, onError }: PaneKeysProps) {
  const t = useTranslate();
  const [text, setText] = useState('');
  const begin = useLateFailure();
  // Enter chooses what the arrow keys have moved to.
  const [inTurn] = useState(inOrder);

  const press = (key: (typeof keys)[number]['key']) => {
    const line = key === 'Enter' ? text : '';
    if (line) setText('');
    onError('');
    // It doesn't name the line, which may be a password.
    const report = begin();
    inTurn(() => sendPaneKeys(pane, line ? { text: line, key } : { key }, { server })).catch((error) => {
      setText((typedSince) => typedSince || line);
      onError(errorText(error));
      report.failed(toError(error));
    });
  };

  return (
    <>
      <AutoGrowLine
        {...verbatimInput}
        className="input"
        value={text}
        placeholder={t('org.windowTypePlaceholder')}
        aria-label={t('org.windowType')}
        enterKeyHint="send"
        onChange={(event) => setText(event.target.value)}
        onEnter={() => press('Enter')}
      />
      <div className="pane-keys">
        {keys.map(({ key, cap, label }) => (
          <Key
            key={key}
            aria-label={t(label)}
            title={t(label)}
            onPointerDownCapture={keepFocus}
            onClick={() => press(key)}
          >
            {cap}
          </Key>
        ))}
      </div>
    </>
  );
}

const pollMs = 1_500;

/**
 * Polls a terminal's screen until its command ends. An unchanged screen keeps its identity. `error` is why the last poll
 * failed.
 */
function usePaneScreen(pane: string, server: string) {
  const [screen, setScreen] = useState<PaneScreen>();
  const [error, setError] = useState('');

  useEffect(() => {
    const controller = new AbortController();
    const { signal } = controller;
    let failed = false;
    const show = (next: PaneScreen) => {
      if (signal.aborted) return;
      failed = false;
      setScreen((shown) => (sameJson(shown, next) ? shown : next));
      setError('');
      if (next.done) poller.stop();
    };
    const fail = (failure: unknown) => {
      failed = true;
      if (!signal.aborted) setError(errorText(failure));
    };
    // The page is hidden while the user signs in at the address that the command printed.
    const poller = startPoller(
      () => fetchPaneScreen(pane, { server, signal }).then(show, fail),
      () => (failed ? 2 * pollMs : pollMs),
      { whileHidden: true },
    );
    return () => {
      controller.abort();
      poller.stop();
    };
  }, [pane, server]);

  return { screen, error };
}

/** The window closes even if the server doesn't say that the command has ended. */
const closeLimitMs = 8_000;

interface SetupWindowProps {
  /** The server's id of the terminal. */
  pane: string;
  /** The server that runs it. */
  server: string;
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

function Pane({ pane, server, label, onClose }: SetupWindowProps) {
  const t = useTranslate();
  const { screen, error } = usePaneScreen(pane, server);
  // Stays until the next press, however many polls succeed meanwhile.
  const [pressError, setPressError] = useState('');
  const closing = useAction();
  const frame = useRef<HTMLElement>(null);
  const output = useRef<HTMLPreElement>(null);
  const done = screen?.done === true;
  const { url, code } = spotSignIn(screen && !done ? screen.lines : []);
  const hasCode = code !== '';

  // biome-ignore lint/correctness/useExhaustiveDependencies: a code that turns up must be seen at once
  useEffect(() => void frame.current?.scrollIntoView({ behavior: scrollMotion(), block: 'start' }), [hasCode]);
  useLayoutEffect(() => {
    if (screen && output.current) output.current.scrollTop = output.current.scrollHeight;
  }, [screen]);

  const close = () => {
    const path = location.pathname;
    const tellRefusal = (failure: unknown) => {
      const text = t('common.labelled', { label, value: errorText(failure) });
      // The window closes all the same, so its page can't tell that the command may still run.
      if (!done && statusOf(failure) !== 404) tellLate({ text, failed: true, path });
    };
    return closing.run('close', () =>
      closePane(pane, { server, limitMs: closeLimitMs }).catch(tellRefusal).then(onClose),
    );
  };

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
      {!done && <PaneKeys pane={pane} server={server} onError={setPressError} />}
    </section>
  );
}

/** The live screen of a command that runs in a terminal of the server, with a line to type into it. */
export const SetupWindow = (props: SetupWindowProps) => <Pane key={props.pane} {...props} />;
