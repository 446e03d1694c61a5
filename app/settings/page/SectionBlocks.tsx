import { useServersInUse } from '~/core/pairing/pairingHooks';
import { useTranslate } from '~/i18n/runtime';
import { ConnectionNotes } from '~/settings/device/ConnectionNotes';
import { ServerStrip } from '~/shell/controls/servers/ServerStrip';
import { SettingsOf } from '~/shell/controls/servers/SettingsOf';
import { Unanswered } from '~/shell/ui/feedback/Unanswered';
import { LinkRow } from '~/shell/ui/rows/LinkRow';
import { Section } from '~/shell/ui/rows/Section';
import type { GroupId } from './groups';
import { layOut } from './sectionLayout';
import type { SettingsSection } from './sections';
import { useSettings } from './state/settingsContext';

function SettingsServerChooser() {
  const t = useTranslate();
  const { server, onServer, toldByChooser } = useSettings();
  const servers = useServersInUse();
  const current = servers.find((one) => one.current)?.base ?? null;
  return (
    <>
      <Section
        className="settings-chooser"
        title={t('settings.serverSettings')}
        hint={t('settings.serverSettingsHint')}
      >
        <div>
          <ServerStrip
            servers={servers}
            all={false}
            on={server ?? current}
            onChoose={(base) => onServer(base === current ? null : base)}
          />
        </div>
      </Section>
      <Unanswered loads={toldByChooser} />
    </>
  );
}

interface SectionBlocksProps {
  sections: SettingsSection[];
  group: GroupId | undefined;
}

/** The sections of one view, each at its place. */
export function SectionBlocks({ sections, group }: SectionBlocksProps) {
  const t = useTranslate();
  const { server } = useSettings();
  const servers = useServersInUse();
  return layOut(sections, group, servers.length > 1).map((block) => {
    const { id } = block;
    if ('extra' in block && block.extra === 'connection-notes') return <ConnectionNotes key={id} />;
    if ('links' in block) {
      return (
        <div key={id} className="settings-block">
          <Section>
            {block.links.map((link) => (
              <LinkRow key={link.id} id={link.id} label={t(link.words[0])} to={link.to} />
            ))}
          </Section>
        </div>
      );
    }
    const { Content, followsChoice } = 'section' in block ? block.section : { Content: SettingsServerChooser };
    return (
      <div key={id} id={id} className="settings-block">
        {/* A search has no chooser that says so. */}
        <SettingsOf at={!group && followsChoice ? server : null} />
        {Content && <Content />}
      </div>
    );
  });
}
