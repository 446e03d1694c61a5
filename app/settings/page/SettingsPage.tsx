import { useLocation, useSearchParams } from 'react-router';
import { hasNoAnswer } from '~/core/net/apiError';
import { useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { joinSummary, listSummary, usePageContext } from '~/shell/ask/pageInView';
import { hasScreen } from '~/shell/nav/hasScreen';
import { SubPage } from '~/shell/nav/SubPage';
import { Unanswered } from '~/shell/ui/feedback/Unanswered';
import { LinkRow } from '~/shell/ui/rows/LinkRow';
import { Section } from '~/shell/ui/rows/Section';
import { type SettingsGroup, settingsGroups } from './groups';
import { SectionBlocks } from './SectionBlocks';
import { SettingsSearch } from './SettingsSearch';
import { hasChooser, matchSections } from './sectionLayout';
import { type SettingsSection, settingsSections } from './sections';
import { SettingsContext, type SettingsFrame } from './state/settingsContext';
import { usePageState } from './state/usePageState';
import { useSectionFacts } from './state/useSectionFacts';
import { useSettingsData } from './state/useSettingsData';
import './settingsPage.css';

/** The groups that have a visible section, each with the titles of those. */
function GroupList({ visible }: { visible: SettingsSection[] }) {
  const t = useTranslate();
  return (
    <Section className="settings-groups">
      {settingsGroups.map(({ id, label, Icon }) => {
        const titles = visible.filter(({ group }) => group === id).map(({ words }) => t(words[0]));
        if (titles.length === 0) return null;
        const icon = <Icon aria-hidden />;
        return <LinkRow key={id} to={`/settings/${id}`} icon={icon} label={t(label)} hint={dotted(...titles)} />;
      })}
    </Section>
  );
}

interface SettingsPageProps {
  group: SettingsGroup | undefined;
  frame: SettingsFrame;
}

/** One group of settings; without a group the index, or what a search finds. */
export function SettingsPage({ group, frame }: SettingsPageProps) {
  const t = useTranslate();
  const { hash } = useLocation();
  const [params] = useSearchParams();
  const data = useSettingsData(frame);
  const pageState = usePageState();
  const facts = useSectionFacts(data, hash);

  const query = (!group && params.get('q')) || '';
  const sought = query.trim();
  const isIndex = !group && !sought;
  const possible = settingsSections.filter(({ to }) => !to || hasScreen(to));
  const candidates = sought
    ? matchSections(t, possible, sought)
    : possible.filter((one) => isIndex || one.group === group?.id);
  const visible = candidates.filter(({ shows }) => !shows || shows(facts));
  const shown = isIndex ? visible.filter((one) => !one.group) : visible;

  const loadsOf = (sections: SettingsSection[]) => sections.flatMap(({ needs }) => needs?.(facts) ?? []);
  const loads = loadsOf(candidates);
  const isLoading = loads.some((load) => load.loading && load.data === undefined);
  const unanswered = data.pairing ? loads.filter(hasNoAnswer) : [];
  // The chooser tells of the chosen server itself.
  const toldByChooser =
    group && hasChooser(group.id) && frame.server ? loadsOf(candidates.filter((one) => one.followsChoice)) : [];

  const listed = isIndex ? settingsGroups.map(({ label }) => t(label)) : shown.map(({ words }) => t(words[0]));
  usePageContext({
    label: t('settings.title'),
    summary: joinSummary(group && t(group.label), sought && `“${sought}”`, listSummary(listed, isIndex ? 12 : 10)),
  });

  return (
    <SettingsContext value={{ ...frame, ...data, ...pageState, toldByChooser }}>
      <SubPage className="settings-page" title={t(group?.label ?? 'settings.title')}>
        {!group && <SettingsSearch query={query} />}
        <Unanswered loads={unanswered.filter((load) => !toldByChooser.includes(load))} />
        {isIndex && <GroupList visible={visible} />}
        {isLoading && !isIndex && <p className="load-state">{t('settings.checking')}</p>}
        {shown.length === 0 && !isLoading && unanswered.length === 0 && (
          <p className="load-state" role="status">
            {group ? t('settings.groupEmpty') : t('settings.findNone', { query: sought })}
          </p>
        )}
        <SectionBlocks sections={shown} group={group?.id} />
        {isIndex && (
          <Section>
            <LinkRow to="/about" label={t('settings.aboutMivora')} />
          </Section>
        )}
      </SubPage>
    </SettingsContext>
  );
}
