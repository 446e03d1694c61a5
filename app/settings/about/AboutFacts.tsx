/*
 * Lists facts about the running app: its build, the native shell, the server and this device's
 * storage. AboutFacts reads the advanced switch and the pairing once and passes them down, and
 * each row decides for itself whether it has something to show. Advanced mode adds the revision
 * and the tint control, and shows the storage row even when storage is fine.
 */
import { type ReactNode, useState } from 'react';
import { sourceRepository } from '~/core/buildSettings';
import { isNative } from '~/core/native/bridge';
import { shellVersion } from '~/core/native/shell/shellVersion';
import { storiesTrayAvailable } from '~/core/native/sites/storiesTray';
import { useAdvancedMode } from '~/core/net/features/advancedMode';
import { useCurrentPairing } from '~/core/pairing/pairingHooks';
import { type PairingServer, useCurrentServerBase } from '~/core/pairing/pairings';
import { hostOf } from '~/core/pairing/serverBase';
import { WebLink } from '~/devices/WebLink';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { probeStorage } from '~/lib/probeStorage';
import { dotted } from '~/lib/text';
import { lastTrayReport, markTintRequest } from '~/lists/stories/trayReports';
import { versionLabel } from '~/shell/nav/updates/versionText';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { isStorageInTrouble, kilobytes, percentFull } from './storageFigures';

/**
 * These declarations only inform the type checker and create no value. The build has to supply all
 * three, or reading them throws a ReferenceError.
 */
declare const __BUILD__: string;
declare const __BUILD_TIME__: string;
declare const __REVISION__: string;

/**
 * A div may group a dt and its dd inside a dl, which gives each pair one element to style. The
 * test id goes on the value, not on the label.
 */
const Row = ({ label, testId, children }: { label: string; testId?: string; children: ReactNode }) => (
  <div>
    <dt>{label}</dt>
    <dd data-testid={testId}>{children}</dd>
  </div>
);

/**
 * Links the revision to its commit when a repository is set, and otherwise returns it as plain
 * text.
 */
function Revision() {
  if (!sourceRepository) return __REVISION__;
  return <WebLink url={`${sourceRepository}/commit/${__REVISION__}`}>{__REVISION__}</WebLink>;
}

function PhoneRows({ advanced }: { advanced: boolean }) {
  const t = useTranslate();
  // The version is undefined until the load delivers it, and also if it fails, so the last row
  // then shows the app's name alone.
  const version = useLoad('shell', shellVersion).data;
  const [tintAsked, setTintAsked] = useState(false);
  const trayReport = lastTrayReport();
  // Marks the request first, then shows the note, so the note cannot appear if marking throws.
  const askForTint = () => {
    markTintRequest();
    setTintAsked(true);
  };
  // The button needs advanced mode and an available tray, but a report from the tray is shown in
  // either mode.
  return (
    <>
      {advanced && storiesTrayAvailable() && (
        <Row label={t('about.storiesTray')}>
          <Key data-testid="stories-tray-tint" onClick={askForTint}>
            {t('about.storiesTrayTint')}
          </Key>
          {tintAsked && <Note testId="stories-tray-tint-set">{t('about.storiesTrayTintSet')}</Note>}
        </Row>
      )}
      {trayReport && (
        <Row label={t('about.storiesTray')} testId="stories-tray-last">
          <span className="hint">{trayReport}</span>
        </Row>
      )}
      <Row label={t('about.app')} testId="native-version">
        {version ? `Mivora ${version}` : 'Mivora'}
      </Row>
    </>
  );
}

function StorageRow({ advanced }: { advanced: boolean }) {
  const t = useTranslate();
  // The initializer form makes the probe run when the row mounts and not on each render, so the
  // figures stay as they were until the next mount.
  const [report] = useState(() => probeStorage());
  // Outside advanced mode the row appears only when saving was refused or the storage is at least
  // 90 percent full.
  if (!advanced && !isStorageInTrouble(report)) return null;
  const { count, chars, largest, refused } = report;
  // For 2,621,440 characters the line says 5120 KB, at two bytes each, and 50 percent of the
  // budget.
  return (
    <Row label={t('about.storage')} testId="storage">
      {t('about.storageLine', { count, kb: kilobytes(chars), pct: percentFull(chars) })}
      {' · '}
      {refused ? (
        <span className="about-warning">{t('about.storageRefused', { error: refused })}</span>
      ) : (
        <span className="hint">{t('about.storageOk')}</span>
      )}
      {largest.length > 0 && (
        <small>{dotted(...largest.map((item) => `${item.key} ${kilobytes(item.chars)} KB`))}</small>
      )}
    </Row>
  );
}

/**
 * Takes the paired server's base, or the current base when there is no pairing. With no base at
 * all it says "not set"; a base without a pairing shows its host followed by "not paired".
 */
function serverText(t: Translate, server: PairingServer | undefined, currentBase: string): string {
  const base = server?.base ?? currentBase;
  if (!base) return t('about.notSet');
  return dotted(hostOf(base), server ? server.name : t('about.notPaired'));
}

/** The build, the server and the state of this device's storage. */
export function AboutFacts() {
  const t = useTranslate();
  const advanced = useAdvancedMode();
  const server = serverText(t, useCurrentPairing()?.server, useCurrentServerBase());
  return (
    <dl className="about-facts">
      <Row label={t('about.version')}>
        <span data-testid="app-version">{versionLabel(__BUILD__, __BUILD_TIME__)}</span>
        {advanced && __REVISION__ && (
          <>
            {' · '}
            <Revision />
          </>
        )}
      </Row>
      {isNative() && <PhoneRows advanced={advanced} />}
      <Row label={t('about.server')} testId="server">
        {server}
      </Row>
      <StorageRow advanced={advanced} />
    </dl>
  );
}
