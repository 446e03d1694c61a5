/*
 * Shows something to use elsewhere, such as a QR code, a code or emoji, while the sign-in waits.
 * For a code with a usable web address it also offers a key that opens that page, with the code
 * filled in where the shell can do so and otherwise through the clipboard. Nothing is sent from
 * here: the parent only learns, through onOpenedWindow, that the shell's window was opened.
 */
import { useState } from 'react';
import type { LoginStep } from '~/core/api/people/bridges';
import { openExternal } from '~/core/native/links';
import { openBridgeDeviceCode } from '~/core/native/shell/bridgeLogin';
import { isWebAddress } from '~/core/native/webAddress';
import { StepInstructions } from '~/devices/bridges/LinkedText';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { copyText } from '~/lib/dom/copyText';
import { Qr } from '~/shell/controls/Qr';
import { CopyKey } from '~/shell/ui/feedback/CopyKey';
import { Key } from '~/shell/ui/Key';

interface DisplayStepProps {
  instructions: string;
  display: NonNullable<LoginStep['display_and_wait']>;
  bridgeName: string;
  /** The network's page on which a code is entered. */
  openUrl: string;
  onOpenedWindow: () => void;
}

/**
 * Tries the shell's own window first. If that does not open, the code is copied and the page opens
 * as an external link.
 */
function OpenWithCode({ display: { data: code }, bridgeName, openUrl, onOpenedWindow }: DisplayStepProps) {
  const t = useTranslate();
  const [note, setNote] = useState<TextKey>('bridges.openHint');
  const open = async () => {
    // The parent is told only in this branch, since only this window is one that the runner can
    // close later.
    if (openBridgeDeviceCode({ url: openUrl, code })) {
      onOpenedWindow();
      return setNote('bridges.codeFilled');
    }
    // The clipboard refuses once the new tab has the focus.
    const copied = await copyText(code);
    // The page opens even if copying failed. The note then stays as it was, so it never claims a
    // copy that was not made.
    void openExternal(openUrl);
    if (copied) setNote('bridges.codeCopiedTab');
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
  // Empty data counts as nothing to show, so no blank QR code or lone copy key appears. The image
  // further down does not depend on the type and can stand beside any of these.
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
