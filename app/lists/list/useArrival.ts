/*
 * Reads the state of the current location and turns it into filters: a project for threads, a kind
 * and spaces for chats. State that doesn't fit the schema is ignored.
 */
import { useEffect } from 'react';
import { useLocation, useNavigate } from 'react-router';
import * as v from 'valibot';
import { filledText, list, maybe } from '~/lib/data/fields';
import type { ListMode } from '~/lists/model/listView';
import { chooseProject, threadFilter } from '~/lists/model/threadFilter';
import { chatsKinds, setChatsKind, setChatsSpaces } from '~/sessions/chats/chatsView';

const arrival = v.looseObject({
  project: maybe(filledText),
  space: maybe(filledText),
  spaces: list(filledText),
  kind: maybe(v.picklist(chatsKinds)),
});

/** Narrows a list to what the link that opened it asks for. In the list of chats that applies only once. */
export function useArrival(mode: ListMode): void {
  const location = useLocation();
  const navigate = useNavigate();
  useEffect(() => {
    const parsed = v.safeParse(arrival, location.state);
    if (!parsed.success) return;
    const { kind, space, spaces, ...rest } = parsed.output;
    // The state stays in place for threads, so the effect may meet the same project again.
    if (mode === 'threads' && rest.project && rest.project !== threadFilter.get().project) chooseProject(rest.project);
    // A single `space` counts only if `spaces` is empty.
    const chosen = spaces.length || !space ? spaces : [space];
    if (mode !== 'chats' || !(kind || chosen.length)) return;
    if (kind) setChatsKind(kind);
    if (chosen.length) setChatsSpaces(chosen);
    // `rest` lacks the applied fields, so the next run finds nothing to apply.
    void navigate({ pathname: location.pathname, search: location.search }, { replace: true, state: rest });
  }, [mode, location, navigate]);
}
