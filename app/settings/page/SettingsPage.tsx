import { useEffect, useState } from 'react';
import { useLocation, useNavigate, useParams, useSearchParams } from 'react-router';
import { hasNoAnswer } from '~/core/model/apiError';
import { usePageServer } from '~/core/net/pageServer';
import { isSameServer } from '~/core/net/routing/byServer';
import { chosenSettingsServer } from '~/core/net/routing/pinnedServers';
import { withoutSlash } from '~/core/servers/serverBase';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { advancedSections } from '~/settings/sections/advanced';
import { joinSummary, listSummary, usePageContext } from '~/shell/ask/pageInView';
import { SettingsOf } from '~/shell/controls/servers/SettingsOf';
import { hasScreen } from '~/shell/nav/hasScreen';
import { SubPage } from '~/shell/nav/SubPage';
import { keepScrollPlace } from '~/shell/nav/scroll/scrollPlaces';
import { credentialKey, usePairingWith } from '~/shell/profile/pairingWith';
import { Unanswered } from '~/shell/ui/feedback/Unanswered';
import { LinkRow } from '~/shell/ui/rows/LinkRow';
import { Section } from '~/shell/ui/rows/Section';
import { useConnectionNotes, usePageState } from './pageState';
import { SectionBlocks } from './SectionBlocks';
import { SettingsSearch } from './SettingsSearch';
import { matchSections, type SettingsGroup, settingsGroups, settingsSections } from './sections';
import {
  SettingsContext,
  type SettingsFrame,
  type SettingsSection,
  useSectionFacts,
  useSettingsData,
} from './settingsData';
import './settingsPage.css';

/** The groups that have a visible section, each with the titles of those. */
function GroupList({ visible }: { visible: SettingsSection[] }) {
  const t = useTranslate();
  return (
    <Section className="settings-groups">
      {settingsGroups.map(({ id, label, Icon, sections }) => {
        const titles = visible.filter((one) => sections.includes(one)).map(({ words }) => t(words[0]));
        if (titles.length === 0) return null;
        const icon = <Icon aria-hidden />;
        // No line begins with a dot.
        const hint = titles.join('\u00a0· ');
        return <LinkRow key={id} to={`/settings/${id}`} icon={icon} label={t(label)} hint={hint} />;
      })}
    </Section>
  );
}

/** What a search finds stays until its text changes: the setting of the language has other words once it is changed. */
function useFound(sought: string, matching: SettingsSection[]): SettingsSection[] {
  const [last, setLast] = useState({ sought, found: matching });
  const isSame = sought !== '' && last.sought === sought;
  const found = isSame ? settingsSections.filter((one) => [...last.found, ...matching].includes(one)) : matching;
  if (last.sought !== sought || found.length > last.found.length) setLast({ sought, found });
  return found;
}

interface SettingsPageProps {
  group: SettingsGroup | undefined;
  frame: SettingsFrame;
}

/** One group of settings; without a group the index, or what a search finds. */
function SettingsPage({ group, frame }: SettingsPageProps) {
  const t = useTranslate();
  const { hash } = useLocation();
  const [params] = useSearchParams();
  const data = useSettingsData(frame);
  const pageState = usePageState();
  const facts = useSectionFacts(data, frame, hash);

  const query = (!group && params.get('q')) || '';
  const sought = query.trim();
  const isIndex = !group && !sought;
  const possible = (group?.sections ?? settingsSections).filter(({ to }) => !to || hasScreen(to));
  const candidates = useFound(sought, sought ? matchSections(t, possible, sought, facts) : possible);
  const visible = candidates.filter(({ shows }) => !shows || shows(facts));
  const shown = isIndex ? visible.filter((one) => advancedSections.includes(one)) : visible;

  const loadsOf = (sections: SettingsSection[]) => sections.flatMap(({ needs }) => needs?.(facts) ?? []);
  // What a server describes can't be searched before it is there.
  const awaited = sought ? possible.filter((one) => one.described || candidates.includes(one)) : candidates;
  const loads = loadsOf(awaited);
  const isLoading = loads.some((load) => load.loading && load.data === undefined);
  const unanswered = data.pairing ? loads.filter(hasNoAnswer) : [];
  // The chooser tells of the chosen server itself.
  const toldByChooser = group?.hasChooser && frame.server ? loadsOf(candidates.filter((one) => one.followsChoice)) : [];

  const listed = isIndex ? settingsGroups.map(({ label }) => t(label)) : shown.map(({ words }) => t(words[0]));
  usePageContext({
    label: t('settings.title'),
    summary: joinSummary(group && t(group.label), sought && `“${sought}”`, listSummary(listed, isIndex ? 12 : 10)),
  });

  return (
    <SettingsContext value={{ ...frame, ...data, ...pageState, toldByChooser }}>
      <SubPage className="settings-page" title={t(group?.label ?? 'settings.title')}>
        {!group && <SettingsSearch query={query} />}
        {data.pairing?.current === false && <SettingsOf server={frame.current} />}
        <Unanswered loads={unanswered.filter((load) => !toldByChooser.includes(load))} />
        {isIndex && <GroupList visible={visible} />}
        {shown.length === 0 && !isLoading && unanswered.length === 0 && (
          <p className="load-state" role="status">
            {group ? t('settings.groupEmpty') : t('settings.findNone', { query: sought })}
          </p>
        )}
        <SectionBlocks sections={shown} hasChooser={group?.hasChooser} />
        {/* Below the chooser, so that a choice moves nothing above it. */}
        {isLoading && !isIndex && <p className="load-state">{t('settings.checking')}</p>}
        {isIndex && (
          <Section>
            <LinkRow to="/about" label={t('settings.aboutMivora')} />
          </Section>
        )}
      </SubPage>
    </SettingsContext>
  );
}

/** Where an address of the page really leads: an unknown group to the index, a section's anchor to its group. */
function redirectOf(group: string | undefined, hash: string): string | undefined {
  if (group) return settingsGroups.some(({ id }) => id === group) ? undefined : '/settings';
  const named = settingsGroups.find(({ sections }) => sections.some(({ id }) => `#${id}` === hash));
  return named && `/settings/${named.id}${hash}`;
}

/**
 * The settings page. It belongs to the server that was current when it opened, and is built again when that changes. Only
 * the parts of the server that was chosen beside it, in any tab, start anew with the choice.
 */
export function SettingsRoute() {
  const navigate = useNavigate();
  const { group: groupId } = useParams();
  const group = settingsGroups.find(({ id }) => id === groupId);

  const redirect = redirectOf(groupId, useLocation().hash);
  useEffect(() => {
    if (redirect) void navigate(redirect, { replace: true });
  }, [redirect, navigate]);

  const current = usePageServer();
  const own = usePairingWith(current);
  const chosen = usePairingWith(useStore(chosenSettingsServer));
  const other = chosen && !isSameServer(chosen.server.base, current) ? chosen : undefined;
  const server = other ? withoutSlash(other.server.base) : null;
  const shown = other ?? own;
  const notes = useConnectionNotes();

  const onServer = (base: string | null) => {
    keepScrollPlace();
    // While the page's server is the current one, it needs no choice.
    chosenSettingsServer.set(base ?? (own?.current === false ? current : ''));
    notes.setStatus('');
  };

  return (
    <SettingsPage
      key={own && credentialKey(own)}
      group={group}
      frame={{
        server,
        chosen: server ?? current,
        choiceKey: shown ? credentialKey(shown) : '',
        current,
        onServer,
        ...notes,
      }}
    />
  );
}
