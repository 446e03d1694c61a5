import { useTranslate } from '~/i18n/runtime';
import { agendaView, inboxView } from '~/organiser/agenda/orgLists';
import type { OrgConfig } from '~/organiser/note/orgConfig';
import { Pill } from '~/shell/ui/Pill';
import { ScrollStrip } from '~/shell/ui/tabs/ScrollStrip';

/** The lists of a server: the agenda, the inbox, and those that the server names. */
export function useViews({ views }: OrgConfig) {
  const t = useTranslate();
  return [{ name: agendaView, label: t('home.agenda') }, { name: inboxView, label: t('chats.spaceInbox') }, ...views];
}

interface ViewStripProps {
  views: ReturnType<typeof useViews>;
  view: string;
  onChoose: (view: string) => void;
}

export function ViewStrip({ views, view, onChoose }: ViewStripProps) {
  const t = useTranslate();
  return (
    <ScrollStrip chosen={view} className="note-views">
      {/* biome-ignore lint/a11y/useSemanticElements: no form, so no fieldset */}
      <div className="pills" role="group" aria-label={t('org.views')}>
        {views.map(({ name, label }) => (
          <Pill key={name} on={name === view} onClick={() => onChoose(name)}>
            {label}
          </Pill>
        ))}
      </div>
    </ScrollStrip>
  );
}
