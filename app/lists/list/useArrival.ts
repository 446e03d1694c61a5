import { useEffect, useLayoutEffect } from 'react';
import { useLocation, useNavigate } from 'react-router';
import * as v from 'valibot';
import { chatsKinds, setChatsKind, setChatsSpaces } from '~/core/sessions/chats/chatsView';
import { filledText, list, maybe } from '~/lib/data/fields';
import type { ListMode } from '~/lists/model/listView';
import { chooseProject, threadFilter } from '~/lists/model/threadFilter';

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
    if (mode === 'threads' && rest.project && rest.project !== threadFilter.get().project) chooseProject(rest.project);
    const chosen = spaces.length || !space ? spaces : [space];
    if (mode !== 'chats' || !(kind || chosen.length)) return;
    if (kind) setChatsKind(kind);
    if (chosen.length) setChatsSpaces(chosen);
    void navigate({ pathname: location.pathname, search: location.search }, { replace: true, state: rest });
  }, [mode, location, navigate]);
}

/** How far each list was scrolled, by its entry in the history. */
const scrollPlaces = new Map<string, number>();

/** Opens a list at its top, and on the way back from a conversation where it was left. */
export function useScrollPlace(): void {
  const { key } = useLocation();
  useLayoutEffect(() => {
    window.scrollTo({ top: scrollPlaces.get(key) ?? 0, behavior: 'instant' });
    const remember = () => scrollPlaces.set(key, window.scrollY);
    window.addEventListener('scroll', remember, { passive: true });
    return () => window.removeEventListener('scroll', remember);
  }, [key]);
}
