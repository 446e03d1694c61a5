/*
 * Draws a list of settings sections as blocks, in the order that `layOut` gives them: the
 * connection notes, a row of links, a section's own content or the server chooser. The servers,
 * the key of the choice and the notes come from the settings context. A choice goes out through
 * `onServer` and comes back as another `choiceKey`, which builds the sections that follow it anew.
 */
import { isSameServer } from '~/core/net/routing/byServer';
import { useServersInUse } from '~/core/servers/pairingHooks';
import { useTranslate } from '~/i18n/runtime';
import { ServerStrip } from '~/shell/controls/servers/ServerStrip';
import { SettingsOf } from '~/shell/controls/servers/SettingsOf';
import { Unanswered } from '~/shell/ui/feedback/Unanswered';
import { Note } from '~/shell/ui/Note';
import { LinkRow } from '~/shell/ui/rows/LinkRow';
import { Section } from '~/shell/ui/rows/Section';
import { layOut } from './sections';
import { type SettingsSection, useSettings } from './settingsData';

/** How the last change of a pairing and the last test went. */
function ConnectionNotes() {
  const t = useTranslate();
  const { status, test } = useSettings();
  // The first that is there wins: the error's message, then the text for a running test, then the
  // result.
  const outcome = test.error?.message ?? (test.loading ? t('settings.checking') : test.data);
  if (!status && !outcome) return null;
  return (
    <div className="connection-notes">
      {status && <Note>{status}</Note>}
      {outcome && <Note failed={test.error !== undefined}>{outcome}</Note>}
    </div>
  );
}

function SettingsServerChooser() {
  const t = useTranslate();
  const { chosen, current, onServer, toldByChooser } = useSettings();
  const servers = useServersInUse();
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
            on={servers.find(({ base }) => isSameServer(base, chosen))?.base ?? null}
            onChoose={(base) => onServer(base && isSameServer(base, current) ? null : base)}
          />
        </div>
      </Section>
      <Unanswered loads={toldByChooser} />
    </>
  );
}

interface SectionBlocksProps {
  sections: SettingsSection[];
  /** The user can choose the server that some of them belong to. */
  hasChooser?: boolean;
}

/** The sections of one view, each at its place. */
export function SectionBlocks({ sections, hasChooser = false }: SectionBlocksProps) {
  const t = useTranslate();
  const { server, choiceKey } = useSettings();
  const servers = useServersInUse();
  // With a single server in use there is nothing to choose, so `layOut` gets false even if the
  // group has a chooser.
  return layOut(sections, hasChooser && servers.length > 1).map((block) => {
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
    // What is left is a section or the chooser. The chooser has no `followsChoice`, so its key
    // stays undefined and it isn't mounted again by the choice that it makes.
    const { Content, followsChoice } = 'section' in block ? block.section : { Content: SettingsServerChooser };
    return (
      <div key={id} id={id} className="settings-block">
        {/* A search has no chooser that says so. */}
        <SettingsOf server={!hasChooser && followsChoice ? server : null} />
        {Content && <Content key={followsChoice ? choiceKey : undefined} />}
      </div>
    );
  });
}
