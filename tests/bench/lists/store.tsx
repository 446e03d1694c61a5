/*
 * Measures what it costs to change one cached conversation, up to the layout after it, beside a
 * plain list of the same titles. The made-up rows go into the cache before the list is shown. Each
 * run then patches one title there, and the list has to show it by itself.
 */
import { memo } from 'react';
import { flushSync } from 'react-dom';
import * as v from 'valibot';
import { cacheTargets } from '~/core/sessions/cachedLists';
import { targetsList } from '~/core/sessions/reads/listAnswers';
import { useSessions } from '~/core/sessions/sessions';
import type { SessionRow } from '../../../app/core/model/sessionRow';
import { patchCachedSession } from '../../../app/core/sessions/rows/rowChanges';
import { compare, type Figure } from '../figures';
import { growingText, layOut, plainWords, showList } from '../plainList';
import { benchSessions } from './sessions';

/**
 * memo skips a row whose object is unchanged, so a patch that renewed all the row objects would
 * draw them all.
 */
const Row = memo(({ row }: { row: SessionRow }) => <div className="msg">{row.title}</div>);
const List = () => useSessions().sessions.map((row) => <Row key={row.session} row={row} />);

/** A change of one conversation among 2,000 that are shown, against one in a plain list: it draws one row anew. */
export async function coreStore(): Promise<Figure[]> {
  const sessions = benchSessions(2_000);
  cacheTargets(v.parse(targetsList, { sessions }));
  const list = await showList(<List />);
  const { session, title } = sessions.at(-1) as SessionRow;
  const plain = await plainWords(sessions.map(({ session, title }) => ({ id: session, text: title })));
  const grow = growingText(title);
  const run = () => {
    const text = grow();
    flushSync(() => patchCachedSession(session, { title: text }));
    // A patch that never reached the list would otherwise give a fine, fast figure.
    if (list.lastText() !== text) throw new Error('The change does not show.');
    layOut();
  };
  const figure = await compare('core.store', { run, calls: 20 }, plain);
  plain.close();
  list.close();
  return [figure];
}
