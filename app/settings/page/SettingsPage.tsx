import { useLocation, useSearchParams } from 'react-router';
import { useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { joinSummary, listSummary, usePageContext } from '~/shell/ask/pageContext';
import { hasScreen } from '~/shell/nav/hasScreen';
import { SubPage } from '~/shell/nav/SubPage';
import { Unanswered } from '~/shell/ui/feedback/Unanswered';
import { Note } from '~/shell/ui/Note';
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
  /** The id of the block to scroll to. */
  anchor: string;
  frame: SettingsFrame;
}

/** One group of settings; without a group the index, or what a search finds. */
export function SettingsPage({ group, anchor, frame }: SettingsPageProps) {
  const t = useTranslate();
  const { hash } = useLocation();
  const [params] = useSearchParams();
  const data = useSettingsData(frame);
  const pageState = usePageState();
  const facts = useSectionFacts(data, hash);

  const query = (!group && params.get('q')) || '';
  const sought = query.trim();
  const isIndex = !group && !sought;
  const visible = settingsSections.filter(({ shows, to }) => (!shows || shows(facts)) && (!to || hasScreen(to)));
  const shown = sought ? matchSections(t, visible, sought) : visible.filter((one) => one.group === group?.id);

  const { current, chosen } = data.unanswered;
  // A chooser tells of the chosen server itself.
  const missing = group ? (hasChooser(group.id) ? current : []) : [...current, ...chosen];

  const listed = isIndex ? settingsGroups.map(({ label }) => t(label)) : shown.map(({ words }) => t(words[0]));
  usePageContext({
    label: t('settings.title'),
    summary: joinSummary(group && t(group.label), sought && `“${sought}”`, listSummary(listed, isIndex ? 12 : 10)),
  });

  return (
    <SettingsContext value={{ ...frame, ...data, ...pageState }}>
      <SubPage className="settings-page" title={t(group?.label ?? 'settings.title')}>
        {!group && <SettingsSearch query={query} />}
        {data.pairing && <Unanswered loads={missing} />}
        {isIndex && <GroupList visible={visible} />}
        {data.isLoading && !isIndex && <p className="load-state">{t('settings.checking')}</p>}
        {sought && shown.length === 0 && !data.isLoading && <Note>{t('settings.findNone', { query: sought })}</Note>}
        {group && !data.isLoading && shown.length === 0 && (
          <p className="load-state settings-empty">{t('settings.groupEmpty')}</p>
        )}
        <SectionBlocks sections={shown} group={group?.id} anchor={anchor} />
        {isIndex && (
          <Section>
            <LinkRow to="/about" label={t('settings.aboutMivora')} />
          </Section>
        )}
      </SubPage>
    </SettingsContext>
  );
}
