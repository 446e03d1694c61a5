/*
 * Connects the page's thread to the shared action sheet, passing on its target, host, project and
 * composer. A "link" sheet stands for several actions, so its `way` names the one to show. The
 * docs action is offered only when the page has a docs link.
 */
import { usePageActionHost } from '~/conversation/menu/usePageActionHost';
import { type ThreadSheet, useThreadPage } from '~/conversation/thread/page/pageContext';
import type { PickEntry } from '~/core/sessions/drafts/picker';
import { refToken, rememberRef } from '~/core/sessions/drafts/refs';
import { type ActionSheetName, ThreadActionSheet } from '~/sessions/actions/ThreadActionSheet';

interface ActionSheetHostProps {
  sheet: Extract<ThreadSheet, { name: ActionSheetName }>;
  onClose: () => void;
}

/** Shows the sheet of any of the menu's actions for the page's thread. */
export default function ActionSheetHost({ sheet, onClose }: ActionSheetHostProps) {
  const { project, newChatTo, docsLink, composer } = useThreadPage();
  const { target, host } = usePageActionHost();
  // The token is made from the title alone, so the session behind that title is remembered first.
  const insert = ({ session, title }: PickEntry) => {
    rememberRef(title, session);
    composer.handle.insert(refToken(title));
  };
  return (
    <ThreadActionSheet
      name={sheet.name === 'link' ? sheet.way : sheet.name}
      target={target}
      host={host}
      project={project}
      newChatPath={newChatTo}
      onInsert={insert}
      onDocs={docsLink ? () => host.navigate(docsLink) : undefined}
      onClose={onClose}
    />
  );
}
