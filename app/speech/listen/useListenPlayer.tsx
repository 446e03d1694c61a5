import { useEffect, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import type { OrgListenState } from '~/core/api/organiser/org';
import { noteHref } from '~/core/net/links/threadLinks';
import { isSameServer, linkedServer } from '~/core/net/routing/byServer';
import { documentPage } from '~/files/chips/openSessionPath';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { PauseIcon, PlayIcon, ReplayIcon } from '~/speech/player/kit/icons';
import { timeText } from '~/speech/player/kit/playerTexts';
import { idleOrgListen, listenErrors } from './OrgListenStore';
import { useOrgListen } from './useOrgListen';

/** A chapter counts as begun this many seconds early, since a jump to it may land just before. */
const chapterTolerance = 0.05;

const stateTexts = {
  rendering: 'org.preparingAudio',
  copying: 'org.sendingToPhone',
  ended: 'listen.finished',
  paused: 'speech.paused',
} as const;

const hasText = (state: string): state is keyof typeof stateTexts => state in stateTexts;

/** What the player is doing, in words; empty while it simply plays. */
export const listenStateText = (t: Translate, state: string): string => (hasText(state) ? t(stateTexts[state]) : '');

/** The page of what a server reads, and whether it is the open one. */
export function listenLink(
  { doc, path, at = 0 }: Pick<OrgListenState, 'doc' | 'path' | 'at'>,
  server: string,
  { pathname, search }: { pathname: string; search: string },
): { href: string; open: boolean } {
  if (!doc && !path) return { href: '', open: false };
  const query = new URLSearchParams(search);
  const isHere =
    query.get('path') === (doc || path) && isSameServer(linkedServer(query.get('server')) || server, server);
  if (doc) return { href: documentPage(doc, server), open: pathname === '/doc' && isHere };
  const open = pathname === '/organiser/note' && isHere && Number(query.get('at')) === at;
  return { href: noteHref(path, at, server), open };
}

export const chapterAt = ({ chapters }: Pick<OrgListenState, 'chapters'>, pos: number | undefined) =>
  pos === undefined ? undefined : chapters.findLast(({ start }) => start <= pos + chapterTolerance);

/** What the bar and the sheet of a note being read aloud share: its state, seek line, main key and link. */
export function useListenPlayer() {
  const t = useTranslate();
  const navigate = useNavigate();
  const { st: known, server = '', error, control } = useOrgListen();
  useEffect(listenErrors.show, []);
  const st = known ?? idleOrgListen;
  const link = listenLink(st, server, useLocation());
  const [dragged, setDragged] = useState<number>();

  const playing = st.state === 'playing';
  const ended = st.state === 'ended';
  const underWay = playing || st.state === 'paused';
  const hasPosition = underWay || ended;
  const pos = dragged ?? (st.pos_ms === undefined ? undefined : st.pos_ms / 1_000);
  const dur = st.dur_ms ? st.dur_ms / 1_000 : undefined;
  const toggleLabel = t(st.state === 'paused' ? 'speech.resume' : 'speech.pause');
  const toggleIcon = playing ? <PauseIcon /> : <PlayIcon />;

  return {
    st,
    error,
    control,
    playing,
    underWay,
    hasPosition,
    /** Opens the note or document; undefined when it is open already. */
    openPage: link.href && !link.open ? () => void navigate(link.href) : undefined,
    seek: {
      pos,
      dur,
      label: t('listen.seek'),
      valueText: timeText(pos, dur),
      onMove: setDragged,
      onCancel: () => setDragged(undefined),
      onEnd(to: number) {
        setDragged(undefined);
        void control('seek', to);
      },
    },
    mainKey: {
      label: ended ? t('speech.replay') : toggleLabel,
      'aria-pressed': underWay ? playing : undefined,
      disabled: !hasPosition,
      onClick: () => void control(playing ? 'pause' : 'resume'),
      children: ended ? <ReplayIcon /> : toggleIcon,
    },
  };
}
