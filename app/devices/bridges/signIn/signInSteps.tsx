/*
 * Draws two kinds of step in a bridge sign-in: one that shows something to use elsewhere, and one
 * that collects cookies from a website. The display step sends nothing itself; at most it opens
 * the network's page and reports that a window was opened. The cookie step gets its values from
 * the phone's window or from pasted text, and both ways end in the same onSubmit. Local state
 * holds just the hints, the pasted text and the problems shown.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { TextAreaField } from '~/composer/box/TextAreaField';
import type { LoginStep } from '~/core/api/people/bridges';
import { openExternal } from '~/core/native/links';
import { hasBridgeLogin, openBridgeDeviceCode, openBridgeLogin } from '~/core/native/shell/bridgeLogin';
import { refreshSiteSignIns } from '~/core/native/sites/readIt';
import { isWebAddress } from '~/core/native/webAddress';
import { WebLink } from '~/devices/WebLink';
import { formatItems, type TextKey, useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { copyAtOnce } from '~/lib/dom/copyText';
import { Qr } from '~/shell/controls/Qr';
import { BusyKey } from '~/shell/ui/BusyKey';
import { verbatimInput } from '~/shell/ui/Field';
import { Form } from '~/shell/ui/Form';
import { CopyKey } from '~/shell/ui/feedback/CopyKey';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { StepInstructions } from './FieldsForm';
import { parseCookiePaste } from './loginFields';

interface DisplayStepProps {
  instructions: string;
  display: NonNullable<LoginStep['display_and_wait']>;
  bridgeName: string;
  /** The network's page on which a code is entered. */
  openUrl: string;
  /**
   * Called when the phone's own window has opened, but not when the page goes to the browser,
   * since there is then no window of ours to close.
   */
  onOpenedWindow: () => void;
}

/**
 * Opens the network's page along with the code. It tries the phone's window first, and otherwise
 * copies the code and opens the page in the browser. The line under the key tells which of these
 * happened, and keeps its first hint if copying didn't work.
 */
function OpenWithCode({ display: { data: code }, bridgeName, openUrl, onOpenedWindow }: DisplayStepProps) {
  const t = useTranslate();
  const [note, setNote] = useState<TextKey>('bridges.openHint');
  const open = () => {
    // A truthy result means that the window has opened, so the return keeps the page from opening
    // a second time in the browser.
    if (openBridgeDeviceCode({ url: openUrl, code })) {
      onOpenedWindow();
      return setNote('bridges.codeFilled');
    }
    // The clipboard refuses once the new tab has the focus, and a browser may open none once the page has waited for it.
    void copyAtOnce(code).then((copied) => copied && setNote('bridges.codeCopiedTab'));
    void openExternal(openUrl);
  };
  return (
    <>
      <Key look="primary" onClick={open}>
        {t('bridges.signInWith', { bridge: bridgeName })}
      </Key>
      <p className="hint" role="status">
        {t(note)}
      </p>
    </>
  );
}

/** A QR code, a code or emoji to use elsewhere. The server notices when that has happened. */
export function DisplayAndWaitStep(props: DisplayStepProps) {
  const t = useTranslate();
  const { type, data, image_url: image } = props.display;
  // The type picks the QR code, the code or the emoji, so at most one of them shows. The image
  // doesn't depend on it and can stand beside any of them.
  const shows = (wanted: string) => type === wanted && data !== '';
  return (
    <>
      {shows('code') && isWebAddress(props.openUrl) && <OpenWithCode {...props} />}
      <StepInstructions text={props.instructions} />
      <div className="sign-in-display">
        {shows('qr') && <Qr text={data} label={t('bridges.qrLabel')} />}
        {shows('code') && (
          <>
            <code>{data}</code>
            <CopyKey text={data} label={t('bridges.copy')} />
          </>
        )}
        {shows('emoji') && <span className="sign-in-emoji">{data}</span>}
        {image && <img src={image} alt="" referrerPolicy="no-referrer" />}
      </div>
    </>
  );
}

interface CookiesStepProps {
  cookies: NonNullable<LoginStep['cookies']>;
  submitting: boolean;
  onSubmit: (values: Record<string, string>) => void;
}

/**
 * Collects the cookies in the phone's own window. The window opens as soon as the step appears,
 * and the key opens it again after a failure or after the user has closed it.
 */
function CookiesWindow({ cookies, submitting, onSubmit }: CookiesStepProps) {
  const t = useTranslate();
  const action = useAction({ quiet: true });
  const open = () =>
    action.run('open', async () => {
      // If this rejects, onSubmit below isn't reached, and the failure is read from action.error
      // instead.
      const values = await openBridgeLogin({
        url: cookies.url,
        userAgent: cookies.user_agent || undefined,
        fields: cookies.fields,
        extractJs: cookies.extract_js || undefined,
        waitForUrlPattern: cookies.wait_for_url_pattern || undefined,
      });
      // Signing the bridge in may have signed the app out of that site.
      void refreshSiteSignIns();
      onSubmit(values);
    });
  // The effect event keeps the changing open function out of the effect's dependencies. With open
  // as a dependency, a new render could open the window again.
  const openFirst = useEffectEvent(open);
  useEffect(() => void openFirst(), []);

  // A closed window is told from a real failure by “cancel” in the message, in upper or lower
  // case. It shows no error, as the user knows what they did.
  const wasClosedByUser = /cancel/i.test(action.error?.message ?? '');
  return (
    <>
      <p className="hint">{t('bridges.cookiesNative')}</p>
      {action.error && !wasClosedByUser && <Note failed>{action.error.message}</Note>}
      <BusyKey look="primary" busy={action.busy || submitting} onClick={open}>
        {t('bridges.openPage')}
      </BusyKey>
    </>
  );
}

/**
 * Takes the cookies as pasted text, for places where the phone's window can't be used. A paste
 * that can't be used stays in the box, with the problem below it.
 */
function CookiesPaste({ cookies: { url, fields }, submitting, onSubmit }: CookiesStepProps) {
  const t = useTranslate();
  const [pasted, setPasted] = useState('');
  const [problem, setProblem] = useState('');
  // The hint names just the sources that are cookies. The Set below drops repeats, since several
  // fields may draw on the same cookie.
  const sources = fields.flatMap((field) => field.sources).filter(({ type }) => type === 'cookie');
  const names = formatItems([...new Set(sources.map(({ name }) => name))]);

  const submit = () => {
    // The values are keyed by field id, whichever source name they were found under, and missing
    // holds field ids too. An unreadable paste also comes with an empty missing list, so the error
    // has to be checked first.
    const { values, missing, error } = parseCookiePaste(pasted, fields);
    if (error) return setProblem(t('bridges.cookiesUnreadable'));
    if (missing.length > 0) return setProblem(t('bridges.cookiesMissing', { names: formatItems(missing) }));
    // Clears the problem of an earlier try, so that it doesn't stand there while the new values
    // are sent.
    setProblem('');
    onSubmit(values);
  };

  return (
    <Form className="bridge-form" busy={submitting} onSubmit={submit}>
      <p>
        {t('bridges.cookiesBrowser')} <WebLink url={url} />
      </p>
      {names && <p className="hint">{t('bridges.cookiesNames', { names })}</p>}
      <TextAreaField
        {...verbatimInput}
        label={t('bridges.cookiesLabel')}
        rows={5}
        placeholder='{"name": "value"}'
        value={pasted}
        onChange={(event) => setPasted(event.target.value)}
      />
      {problem && <Note failed>{problem}</Note>}
      <BusyKey type="submit" look="primary" busy={submitting} disabled={!pasted.trim()}>
        {t('bridges.continue')}
      </BusyKey>
    </Form>
  );
}

/** A web sign-in whose cookies the bridge needs: the phone's own window collects them, elsewhere they are pasted. */
export const CookiesStep = (props: CookiesStepProps) =>
  hasBridgeLogin() && isWebAddress(props.cookies.url) ? <CookiesWindow {...props} /> : <CookiesPaste {...props} />;
