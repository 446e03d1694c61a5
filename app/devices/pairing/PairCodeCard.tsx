/*
 * Shows a pair code as a QR code, as text and as a link to copy, above a countdown that is worked
 * out anew on each tick. At zero a notice replaces the countdown, and a key asks the caller for
 * another code. The card holds no code itself, so it counts again once the caller passes one that
 * expires later.
 */
import type { PairCode } from '~/core/api/devices/pairRequests';
import { formatClock } from '~/i18n/formatClock';
import { useTranslate } from '~/i18n/runtime';
import { useTicker } from '~/lib/clock';
import { Qr } from '~/shell/controls/Qr';
import { BusyKey } from '~/shell/ui/BusyKey';
import { CopyKey } from '~/shell/ui/feedback/CopyKey';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { Section } from '~/shell/ui/rows/Section';
import './pairing.css';

interface PairCodeCardProps {
  code: PairCode;
  renewing: boolean;
  onRenew: () => void;
  onClose: () => void;
}

/** A pair code for a new device to scan, open or type, and how long it still holds. Opened here, it would pair this one. */
export function PairCodeCard({ code, renewing, onRenew, onClose }: PairCodeCardProps) {
  const t = useTranslate();
  // An empty link leaves out both the QR code and the copy key, and the code can still be typed.
  const link = code.links.app;
  // `expires` is in seconds and the ticker in milliseconds. With `expires` at 1,000 and the ticker
  // at 940,400, 59.6 rounds to 60 seconds. Less than half a second rounds to 0 and counts as
  // expired, and the clamp keeps later ticks there.
  const secondsLeft = Math.max(0, Math.round(code.expires - useTicker(true, 1_000) / 1_000));
  const expired = secondsLeft === 0;
  return (
    <Section className="pair-code-card" testId="pair-code-card" data-expired={expired || undefined}>
      <p>{t('devices.scan', { name: code.name })}</p>
      {link && <Qr text={link} label={t('devices.qrLabel')} />}
      <p>
        <span className="hint">{t('devices.orType', { server: code.server?.base })}</span>{' '}
        <strong data-testid="minted-code">{code.code}</strong>
      </p>
      {expired ? (
        <Note failed>{t('devices.expired')}</Note>
      ) : (
        <p className="hint" role="timer">
          {t('devices.expiresIn', { time: formatClock(secondsLeft) })}
        </p>
      )}
      <KeyRow>
        <Key onClick={onClose}>{t('common.close')}</Key>
        {link && <CopyKey text={link} label={t('devices.copyLink')} />}
        {expired && (
          <BusyKey look="primary" busy={renewing} onClick={onRenew}>
            {t('devices.newCode')}
          </BusyKey>
        )}
      </KeyRow>
    </Section>
  );
}
