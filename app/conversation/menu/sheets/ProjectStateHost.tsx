/*
 * Shows the project's threads by state, using the page's session and state with the app's session
 * states.
 */
import { useThreadPage } from '~/conversation/thread/page/pageContext';
import type { ThreadSheetProps } from '~/conversation/thread/page/ThreadSheets';
import { useSessionStates } from '~/core/sessions/states/useSessionStates';
import { ProjectStateSheet } from '~/sessions/overview/ProjectStateSheet';

export default function ProjectStateHost({ onClose }: ThreadSheetProps<'projectState'>) {
  // Missing values become empty strings before they reach the sheet.
  const { session, project = '', state } = useThreadPage();
  const states = useSessionStates();
  return (
    <ProjectStateSheet session={session} project={project} state={state ?? ''} states={states} onClose={onClose} />
  );
}
