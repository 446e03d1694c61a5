/*
 * Lists the entries that act on the open page instead of going through the shared thread actions.
 * Each entry carries its own handler, which opens a sheet, starts the search or leaves for Teams.
 * What is listed depends on whether the row is a room, whether the thread is sealed and whether an
 * agent can take over.
 */
import { useContinueAgents } from '~/conversation/rooms/continueAgents';
import { useThreadPage } from '~/conversation/thread/page/pageContext';
import { isTeamsId, openTeamsWeb } from '~/core/native/sites/teamsWeb';
import { errorText } from '~/core/net/apiError';
import { useRoomDelegateEnabled } from '~/core/net/features/featureHooks';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import type { ActionItem } from '~/sessions/menu/menuItemFor';

/** The menu entries that only a thread's own page has. */
export function usePageMenuItems(): ActionItem[] {
  const t = useTranslate();
  const { row, hasAgent, sealed, openSheet, setFinding, showNote } = useThreadPage();
  const canDelegate = useRoomDelegateEnabled();
  const canContinue = useContinueAgents().length > 0 && hasAgent;
  const inRoom = isRoom(row);
  // The key doubles as the test id, so renaming one changes both.
  const item = (key: string, label: TextKey, onPick: () => void) => ({ key, testId: key, label: t(label), onPick });

  const openTeams = () =>
    openTeamsWeb(t('composer.browserDone')).catch((error) => showNote({ text: errorText(error), failed: true }));
  const teams = inRoom && isTeamsId(row?.network?.id) ? [item('open-teams', 'bridges.openTeams', openTeams)] : [];
  // A sealed thread keeps at most the Teams entry, since that one leaves the app and opens no
  // sheet here.
  if (sealed) return teams;

  const continueIn = () => openSheet({ name: 'continueIn' });
  // Conditions that fail leave `false` in the list, which the filter below removes. Both continue
  // entries open the same sheet; a frozen host only changes key and label.
  const items = [
    { key: 'find', className: 'find-item', label: t('thread.find'), onPick: () => setFinding(true) },
    inRoom && item('group-info', 'thread.group.action', () => openSheet({ name: 'groupInfo' })),
    inRoom && canDelegate && item('hand-to', 'thread.delegate.action', () => openSheet({ name: 'delegate' })),
    !inRoom && item('related', 'thread.related.action', () => openSheet({ name: 'related' })),
    canContinue &&
      (row?.frozen?.host
        ? item('continue-here', 'thread.frozen.continueHereAction', continueIn)
        : item('continue-in', 'thread.continueIn.action', continueIn)),
  ];
  return [...teams, ...items.filter((one) => one !== false)];
}
