/*
 * Builds the About page: brand, description, build and device facts, news, credits and a link to
 * the source. The sections are independent components that read what they need themselves, so
 * AboutPage merely sets their order. AboutFacts is the one that passes state down, handing the
 * advanced switch to the phone and storage rows. The storage figures come from a probe that writes
 * and removes a test item. The description depends on enabled features, and the source block on a
 * configured repository.
 */
import { type ReactNode, useState } from 'react';
import { isNative } from '~/core/device/bridge';
import { useAdvancedMode } from '~/core/device/switches';
import { contactMail, sourceRepository } from '~/core/model/buildSettings';
import { shellVersion } from '~/core/native/shell/shellVersion';
import { storiesTrayAvailable } from '~/core/native/sites/storiesTray';
import { useFeature } from '~/core/net/features/featureHooks';
import { useCurrentPairing } from '~/core/servers/pairingHooks';
import type { PairingServer } from '~/core/servers/pairingStore';
import { useCurrentServerBase } from '~/core/servers/pairings';
import { hostOf } from '~/core/servers/serverBase';
import { WebLink } from '~/devices/WebLink';
import { type Translate, useLanguage, useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { dotted } from '~/lib/text';
import { lastTrayReport, markTintRequest } from '~/lists/stories/trayReports';
import { NewsList } from '~/news/NewsList';
import { newsEntries } from '~/news/newsEntries';
import { Mark, Wordmark } from '~/shell/brand';
import { SubPage } from '~/shell/nav/SubPage';
import { versionLabel } from '~/shell/nav/updates/versionText';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { isStorageInTrouble, kilobytes, percentFull, probeStorage } from './storageFigures';
import './about.css';

/**
 * The build must put values in place of these three names, since declare produces no code. An
 * empty revision is allowed for: AboutFacts then leaves the revision out.
 */
declare const __BUILD__: string;
declare const __BUILD_TIME__: string;
declare const __REVISION__: string;

/**
 * One term and its value in the facts list. Children may be text or elements, so the same row
 * serves a plain server name and a button.
 */
const Row = ({ label, testId, children }: { label: string; testId?: string; children: ReactNode }) => (
  <div>
    <dt>{label}</dt>
    <dd data-testid={testId}>{children}</dd>
  </div>
);

/**
 * The commit address is the repository address plus the revision, so the repository must be given
 * without a trailing slash. With no repository the bare revision is shown.
 */
function Revision() {
  if (!sourceRepository) return __REVISION__;
  return <WebLink url={`${sourceRepository}/commit/${__REVISION__}`}>{__REVISION__}</WebLink>;
}

/**
 * The facts that exist in the native app alone. AboutFacts mounts it only when isNative() holds,
 * so the shell version is not asked for in a browser.
 */
function PhoneRows({ advanced }: { advanced: boolean }) {
  const t = useTranslate();
  const version = useLoad('shell', shellVersion).data;
  const [tintAsked, setTintAsked] = useState(false);
  // Read afresh on each render and not subscribed to, so a new report shows up the next time
  // something makes this component render.
  const trayReport = lastTrayReport();
  // The confirmation is local state: it stays after further taps and is gone when the page is
  // opened again.
  const askForTint = () => {
    markTintRequest();
    setTintAsked(true);
  };
  // The tray label can appear twice, once for the button and once for the last report, because the
  // two conditions are independent.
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

/**
 * Reports how much is stored, whether a test write succeeded and which items are largest. It reads
 * the figures of a single probe, so count, size and refusal belong to the same moment.
 */
function StorageRow({ advanced }: { advanced: boolean }) {
  const t = useTranslate();
  // probeStorage goes through the whole storage and writes a test item of 256 characters, so it is
  // wrapped in an initializer that React runs on mount. Calling it in the body would repeat that
  // work on every render.
  const [report] = useState(() => probeStorage());
  // Trouble means a refused write or a rounded share of 90 percent or more. A refused write at 3
  // percent therefore shows the row to everybody, while 89 percent without a refusal shows it in
  // advanced mode only.
  if (!advanced && !isStorageInTrouble(report)) return null;
  const { count, chars, largest, refused } = report;
  // If the storage could not be opened at all, the probe reports zero items and no largest ones,
  // so the line shows zeros with the reason and the small list is left out. An item of 1024
  // characters is listed as 2 KB.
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
 * The translator is a parameter because this is a plain function and cannot call hooks; AboutFacts
 * calls the hooks and passes their results.
 */
function serverText(t: Translate, server: PairingServer | undefined, currentBase: string): string {
  // The fallback applies when there is no paired server. An empty string from either source counts
  // as no base and gives the "not set" text.
  const base = server?.base ?? currentBase;
  if (!base) return t('about.notSet');
  return dotted(hostOf(base), server ? server.name : t('about.notPaired'));
}

/** The build, the server and the state of this device's storage. */
function AboutFacts() {
  // The revision needs both advanced mode and a non-empty value. The server row is shown in every
  // case, since serverText has a text for a missing server too.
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

/**
 * The name is also the React key of the entry in Credits, so it has to be unique in the list.
 */
interface CreditEntry {
  name: string;
  url: string;
  licence: string;
}

/** The open projects and fonts that the build ships. */
const credits: CreditEntry[] = [
  { name: 'React', url: 'https://react.dev', licence: 'MIT' },
  { name: 'React Router', url: 'https://reactrouter.com', licence: 'MIT' },
  { name: 'Capacitor', url: 'https://capacitorjs.com', licence: 'MIT' },
  { name: 'Valibot', url: 'https://valibot.dev', licence: 'MIT' },
  { name: 'eventsource-parser', url: 'https://github.com/rexxars/eventsource-parser', licence: 'MIT' },
  { name: 'idb', url: 'https://github.com/jakearchibald/idb', licence: 'ISC' },
  { name: 'uqr', url: 'https://github.com/unjs/uqr', licence: 'MIT' },
  { name: 'MapLibre GL JS', url: 'https://maplibre.org', licence: 'BSD-3-Clause' },
  { name: 'Lucide', url: 'https://lucide.dev', licence: 'ISC' },
  { name: 'Simple Icons', url: 'https://simpleicons.org', licence: 'CC0-1.0' },
  { name: 'Fraunces', url: 'https://fontsource.org/fonts/fraunces', licence: 'OFL-1.1' },
  { name: 'IBM Plex Sans', url: 'https://fontsource.org/fonts/ibm-plex-sans', licence: 'OFL-1.1' },
];

/**
 * Joins the general sentence with one for each enabled feature of the two checked here.
 */
function Description() {
  const t = useTranslate();
  const org = useFeature('org');
  const music = useFeature('music');
  // Chinese and Japanese put no space between sentences. The codes are compared exactly, so a
  // longer code such as 'zh-TW' would get the space.
  const separator = ['zh', 'ja'].includes(useLanguage()) ? '' : ' ';
  // A disabled feature leaves a falsy entry, which the filter removes before joining. With music
  // alone enabled, the first and third sentences remain with one separator between them.
  const sentences = [t('about.what'), org && t('about.whatOrg'), music && t('about.whatMusic')];
  return <p>{sentences.filter(Boolean).join(separator)}</p>;
}

/**
 * The heading's id names the section through aria-labelledby, so the two strings must stay equal
 * and unique on the page.
 */
function WhatsNew() {
  const t = useTranslate();
  return (
    <section aria-labelledby="whats-new" data-testid="news">
      <h2 id="whats-new">{t('about.whatsNew')}</h2>
      <NewsList news={newsEntries} />
    </section>
  );
}

/**
 * Lists the entries in the order of the array, each as a link followed by its licence.
 */
function Credits() {
  const t = useTranslate();
  return (
    <section aria-labelledby="built-on">
      <h2 id="built-on">{t('about.builtOn')}</h2>
      <ul className="about-credits">
        {credits.map(({ name, url, licence }) => (
          <li key={name}>
            <WebLink url={url}>{name}</WebLink> <span className="hint">{licence}</span>
          </li>
        ))}
      </ul>
    </section>
  );
}

/**
 * Must be mounted only when sourceRepository is set, as AboutPage checks; the link and its label
 * are both made from it. The mail address is optional and brings its own sentence with it.
 */
function Source() {
  const t = useTranslate();
  // Keeps the last two segments of the path, so an address ending in /team/app gives 'team/app'. A
  // trailing slash would count as an empty last segment and give 'app/'.
  const ownerAndName = sourceRepository.split('/').slice(-2).join('/');
  return (
    <>
      <WebLink url={sourceRepository} className="key">
        {t('about.source', { repo: ownerAndName })}
      </WebLink>
      <small>
        {t('about.licence')}
        {contactMail && (
          <>
            {` ${t('about.enterprise')} `}
            <a href={`mailto:${contactMail}`}>{contactMail}</a>
          </>
        )}
      </small>
    </>
  );
}

/** What the app is, which build runs, what is new in it, and what it is built on. */
export function AboutPage() {
  // The source block comes last and is dropped when no repository is configured; the other
  // sections are always mounted.
  const t = useTranslate();
  return (
    <SubPage title={t('about.title')} className="about-page">
      <div className="about-brand">
        <Mark size={160} />
        <div className="wordmark">
          <Wordmark />
        </div>
        <p>{t('about.tagline')}</p>
      </div>
      <Description />
      <AboutFacts />
      <WhatsNew />
      <Credits />
      {sourceRepository && <Source />}
    </SubPage>
  );
}
