import { useLocation, useNavigate } from 'react-router';
import * as v from 'valibot';
import { fetchOrgFile, searchOrg } from '~/core/api/organiser/org';
import { isOver } from '~/core/model/apiError';
import { noteHref } from '~/core/net/links/threadLinks';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { useLoad } from '~/lib/async/useLoad';

/** What a link to a heading says in the router's state: its title. */
const soughtHeading = v.fallback(v.object({ heading: v.string() }), { heading: '' });

/**
 * Loads a note, or a heading of it. The list that led here may be behind: if the heading stands on another line by now, the
 * page goes there.
 */
export function useNote(path: string, at: number, server: string) {
  const navigate = useNavigate();
  const { state } = useLocation();
  const { heading } = v.parse(soughtHeading, state);
  return useLoad([path, at, serverKeyAt(server)], async (signal) => {
    const reading = fetchOrgFile(path, at, { signal, server });
    if (!heading) return reading;
    const note = await reading.catch((error) => {
      if (!isOver(error)) throw error;
    });
    if (note?.title === heading) return note;
    const found = await searchOrg(heading, { all: true, signal, server }).catch(() => undefined);
    const line = found?.items.find((item) => item.path === path && item.title === heading)?.at;
    if (line && line !== at) await navigate(noteHref(path, line, server), { replace: true, state });
    return reading;
  });
}
