import { Headphones, Pause, Play } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { focusForScrollKeys } from '~/conversation/viewport/userScroll';
import { FollowPill } from '~/conversation/voice/reading/ReadingPills';
import { translate, useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import type { Load } from '~/lib/async/useLoad';
import { BackButton } from '~/shell/nav/back/BackButton';
import { Nav } from '~/shell/nav/Nav';
import type { Section } from '~/shell/nav/sections';
import { useContentLoading } from '~/shell/start/firstContent';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { PageDock } from '~/shell/ui/page/PageDock';
import { forgetTextRead, useTextRead } from '~/speech/listen/useTextRead';
import { LazySpeechControls } from '~/speech/player/LazySpeechControls';
import { SteadyPlace } from './SteadyPlace';
import { useFollowLine } from './useFollowLine';
import { type BeginReading, type ListenTarget, useListenAlong } from './useListenAlong';
import { topLineIn, useReadingPlace } from './useReadingPlace';
import './reader.css';

const faces = {
  start: { label: 'org.listen', Icon: Headphones },
  pause: { label: 'org.pauseListening', Icon: Pause },
  resume: { label: 'speech.resume', Icon: Play },
} as const;

interface ListenKeyProps {
  reader: Reader;
  /** The line to start from, in place of the top or of where the reading was paused. */
  from?: number;
  /** Called once the reading has begun. */
  onStart?: () => void;
}

/** Has the page's text read aloud, and pauses or resumes that. */
export function ListenKey({ reader: { listen, follow }, from, onStart }: ListenKeyProps) {
  const t = useTranslate();
  const starting = useAction();
  const state = listen.listening?.state;
  const busy = starting.busy || state === 'rendering' || state === 'copying';
  const whenSilent = state === 'paused' && from === undefined ? 'resume' : 'start';
  const action = state === 'playing' ? 'pause' : whenSilent;
  const { label, Icon } = faces[action];

  const press = () => {
    follow.reattach();
    if (action !== 'start') return listen.control(action);
    return starting.run('start', async () => {
      if (!(await listen.start(from))) return;
      forgetTextRead();
      onStart?.();
    });
  };
  return (
    <Key className="listen-key" data-testid="listen-key" data-sure title={t(label)} busy={busy} onClick={press}>
      {busy ? <span className="spinner" aria-hidden /> : <Icon size="1.1em" aria-hidden />}
      <span className="listen-key-label">{t(label)}</span>
    </Key>
  );
}

/** Finds a line of the text that is read aloud in the one on screen; null where that has changed. */
type FindLine = (line: number, textRead: string) => number | null;

/** A long text in its scroll area: the place where the user stopped, its reading aloud, and following that along. */
export function useReader(
  target: ListenTarget,
  placeKey: string,
  loaded: { text: string } | undefined,
  begin: BeginReading,
  findLine: FindLine = (line) => line,
) {
  const [area, setArea] = useState<HTMLElement | null>(null);
  const listen = useListenAlong(target, begin);
  const textRead = useTextRead(placeKey, loaded?.text, listen.listening !== null);
  const line = listen.line === null ? null : findLine(listen.line, textRead ?? '');
  const follow = useFollowLine(area, line, listen.listening?.state === 'playing', loaded);
  useReadingPlace(area, placeKey, loaded);
  useEffect(() => (area ? focusForScrollKeys(area) : undefined), [area]);
  /** Names the line in view for an agent. The text begins on line `first` of what `where` names. */
  const whereInView = (where: string, first = 1) => {
    const line = topLineIn(area);
    return line === undefined ? where : translate('org.whereLine', { where, line: first + line });
  };
  return { area, setArea, listen, follow, whereInView };
}

type Reader = ReturnType<typeof useReader>;

interface ReaderPageProps {
  section?: Section;
  title: string;
  load: Pick<Load<{ text: string }>, 'data' | 'error' | 'loading' | 'reload'>;
  reader: Reader;
  /** These three show once the text has loaded. */
  listenKey: ReactNode;
  askBar: ReactNode;
  /** In place of the load's own failure. */
  failure?: ReactNode;
  /** How something went that the user has changed. */
  outcome?: ReactNode;
  children: ReactNode;
}

/** The frame of a document or note: its text in an area that scrolls, and under that the player and the ask bar. */
export function ReaderPage(props: ReaderPageProps) {
  const { section, title, load, reader, listenKey, askBar, failure, outcome, children } = props;
  const t = useTranslate();
  const { area, setArea, listen, follow } = reader;
  const { data } = load;
  useContentLoading(load.loading);
  return (
    <div className="page reader-page">
      <header className="bar">
        <Nav current={section} inside name={title} under={<BackButton />} />
        {data && listenKey}
      </header>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: a keyboard must be able to scroll it */}
      <main ref={setArea} tabIndex={0} aria-label={title}>
        {failure || <LoadState of={load} empty={data?.text.trim() === '' && t('doc.empty')} />}
        <SteadyPlace area={area} shown={data}>
          {data && children}
        </SteadyPlace>
      </main>
      <PageDock>
        {follow.detached && (
          <div className="reader-follow">
            <FollowPill onPress={follow.resume} />
          </div>
        )}
        {listen.error && <Note failed>{listen.error}</Note>}
        {outcome}
        <LazySpeechControls />
        {data && askBar}
      </PageDock>
    </div>
  );
}
