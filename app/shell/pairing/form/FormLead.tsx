/*
 * Introduces the pairing form according to the visit. Adding a server replaces the brand block
 * with a sentence that names the current server, while a first run and a link to confirm each add
 * their own line.
 */
import { canScanQr } from '~/core/native/files/capture';
import { currentPairingInfo, pairingLabel } from '~/core/pairing/pairings';
import { hostOf } from '~/core/pairing/serverBase';
import { useTranslate } from '~/i18n/runtime';
import { Mark } from '~/shell/brand/Mark';
import { Wordmark } from '~/shell/brand/Wordmark';
import type { Visit } from '~/shell/pairing/visit';

function AddingLead({ enrol }: { enrol: string }) {
  const t = useTranslate();
  const pairing = currentPairingInfo();
  // The sentence needs a current server to name, so without one nothing is shown.
  if (!pairing) return null;
  const current = pairingLabel(pairing);
  // Scanning is mentioned only where the device can do it. With an `enrol` server this choice goes
  // unused, because the text then names that server.
  const manner = canScanQr() ? 'pairing.addLeadScan' : 'pairing.addLead';
  return (
    <p data-testid="adding-server">
      {enrol ? t('pairing.enrolLead', { server: hostOf(enrol), current }) : t(manner, { current })}
    </p>
  );
}

/** The form's introduction, which depends on why the page was opened. */
export function FormLead({ visit: { adding, firstRun, demo, enrol }, confirm }: { visit: Visit; confirm: string }) {
  const t = useTranslate();
  return (
    <>
      {!adding && (
        <div className="brand-hero">
          <Mark size={72} />
          <p className="wordmark">
            <Wordmark />
          </p>
          <p>{t('about.tagline')}</p>
        </div>
      )}
      {firstRun && <p className="pair-lead">{t(demo ? 'pairing.leaveDemo' : 'pairing.firstRun')}</p>}
      {confirm && (
        <p className="pair-confirm" role="status">
          {t('pairing.linkConfirm', { server: confirm })}
        </p>
      )}
      {adding && <AddingLead enrol={enrol} />}
    </>
  );
}
