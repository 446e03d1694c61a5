import { useEffect, useEffectEvent } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { moveNoteQuestion } from '~/composer/ask/noteQuestion';
import {
  type HeadingRef,
  type OrgHeading,
  refileOrgItem,
  setOrgDate,
  setOrgPriority,
  setOrgState,
  triggerNote,
} from '~/core/api/organiser/org';
import { hasNoAnswer } from '~/core/model/apiError';
import { headingHref } from '~/core/net/links/threadLinks';
import { usePageServer } from '~/core/net/pageServer';
import { formatDay } from '~/i18n/formatCalendarDay';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { isRecord } from '~/lib/data/records';
import { agendaView, changeHeading, changes, noteAdded, noteInLists, viewOfFile } from '~/organiser/agenda/orgLists';
import { useDropFromState } from '~/shell/nav/useDropFromState';
import { useFollow } from '~/shell/notices/useFollow';
import type { NoteHeading } from './noteHeading';
import { doneStateFor, type OrgConfig } from './orgConfig';

export type DateKind = 'scheduled' | 'deadline';

const dateTexts = {
  scheduled: { day: 'org.scheduledFor', time: 'org.scheduledForAt', removed: 'org.scheduledRemoved' },
  deadline: { day: 'org.deadlineFor', time: 'org.deadlineForAt', removed: 'org.deadlineRemoved' },
} as const;

type Place = Pick<HeadingRef, 'path' | 'at'>;

const undated = { state: '', priority: '', date: '', time: '', overdue: false, draft: false, session: '' };

/** What the lists show of a heading until they have caught up; null where it is no longer listed. */
type Listed = Partial<OrgHeading> | null;

/**
 * Changes the heading that a note page shows, on its server, and says how that went. Where it has moved, the page follows it;
 * else `reload` reads what the server has made of it.
 */
export function useHeadingChanges(
  place: Place,
  heading: NoteHeading | undefined,
  config: OrgConfig,
  reload: () => void,
) {
  const t = useTranslate();
  const server = usePageServer();
  const action = useAction();
  const follow = useFollow();
  const navigate = useNavigate();
  const { state: routerState } = useLocation();
  const dropFromState = useDropFromState();
  const { title = '', planning = [], ...marks } = heading ?? {};
  const ref = { ...place, title };
  const dates = planning.filter(({ kind }) => kind !== 'CLOSED');

  // The page at the old place has made the change.
  const sayOnce = useEffectEvent(() => {
    const said = isRecord(routerState) && routerState.said;
    if (typeof said !== 'string') return;
    action.setNote(said);
    dropFromState('said');
  });
  useEffect(() => sayOnce(), []);

  const listChange = (inAgenda: Listed, inOthers = inAgenda) => {
    changes.note(agendaView, server, changeHeading(ref, inAgenda));
    // It may have had no date until now.
    if (inAgenda?.date) noteAdded(agendaView, server, { ...undated, ...marks, ...ref, ...inAgenda });
    noteInLists(server, changeHeading(ref, inOthers), agendaView);
  };

  /** `send` returns the place after the change, and what to say. */
  const change = (name: string, send: () => Promise<Place & { said: string }>) =>
    action.run(
      name,
      async () => {
        const followed = follow();
        const { said, path, at } = await send();
        if (path === place.path && at === place.at) {
          action.setNote(said);
          return reload();
        }
        moveNoteQuestion(server, place, { path, at });
        const state = { ...(isRecord(routerState) ? routerState : {}), said };
        if (followed.isOpen()) await navigate(headingHref({ path, at, title }, server), { replace: true, state });
      },
      title,
    );
  /** A server may only acknowledge a change, or name a part of the new place. */
  const placeAfter = (answer: Partial<Place>, fallback: Place): Place => ({
    path: answer.path || fallback.path,
    at: answer.at ?? fallback.at,
  });
  /** A heading with both dates is listed by one of them, and the server knows by which. */
  const listedDate = (kind: DateKind, date: string, time = '') => {
    const hasOther = dates.some((stamp) => stamp.kind !== kind.toUpperCase());
    return hasOther ? {} : { date, time, overdue: false };
  };

  return {
    action,
    /** An empty state removes it. */
    setState: (state: string) =>
      change(`state:${state}`, async () => {
        const answer = await setOrgState(ref, state, { server }).catch((error) => {
          // If only the answer was lost, another press would move a repeating task on twice.
          if (hasNoAnswer({ error })) reload();
          throw error;
        });
        const next = answer.repeated && answer.next;
        const after = placeAfter(answer, place);
        listChange({ ...after, ...(next ? dates.length < 2 && { date: next, overdue: false } : { state }) });
        const isDone = state === doneStateFor(config, place.path);
        const plain = state ? t('org.nowState', { state }) : t('org.nowPlain');
        const outcome = next ? t('org.repeats', { date: formatDay(next) }) : isDone ? t('org.doneSaid') : plain;
        return { ...after, said: [outcome, triggerNote(answer)].filter(Boolean).join(' ') };
      }),
    /** An empty date removes it. */
    setDate: (kind: DateKind, date: string, time: string) =>
      change(kind, async () => {
        const after = placeAfter(await setOrgDate(ref, { kind, date, time }, { server }), place);
        const listed = { ...after, ...listedDate(kind, date, time) };
        listChange(listed.date === '' ? null : listed, listed);
        const texts = dateTexts[kind];
        const text = date ? (time ? texts.time : texts.day) : texts.removed;
        return { ...after, said: t(text, { date: formatDay(date), time }) };
      }),
    /** An empty priority removes it. */
    setPriority: (priority: string) =>
      change('priority', async () => {
        const after = placeAfter(await setOrgPriority(ref, priority, { server }), place);
        listChange({ ...after, priority });
        return { ...after, said: priority ? t('org.prioritySaid', { priority }) : t('org.noPriority') };
      }),
    move: (to: { path: string; label: string }, date?: string) =>
      change('move', async () => {
        // Without its new line, the whole file is shown: another heading may stand on the old one.
        const after = placeAfter(await refileOrgItem(ref, to.path, date, { server }), { path: to.path, at: 0 });
        const listed = { ...after, ...(date && listedDate('scheduled', date)) };
        listChange(listed, null);
        const view = viewOfFile(server, after.path);
        const dated = { ...undated, date: dates[0]?.date ?? '' };
        if (view) noteAdded(view, server, { ...dated, ...marks, ...ref, ...listed });
        const target = to.label;
        return {
          ...after,
          said: date ? t('org.movedToFor', { target, date: formatDay(date) }) : t('org.movedTo', { target }),
        };
      }),
  };
}

export type HeadingChanges = ReturnType<typeof useHeadingChanges>;
