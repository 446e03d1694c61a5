import type { ReactNode } from 'react';
import { FollowPill } from '~/conversation/voice/reading/ReadingPills';
import { useTranslate } from '~/i18n/runtime';
import type { Load } from '~/lib/async/useLoad';
import { BackButton } from '~/shell/nav/back/BackButton';
import { Nav } from '~/shell/nav/Nav';
import type { Section } from '~/shell/nav/sections';
import { useContentLoading } from '~/shell/start/firstContent';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Note } from '~/shell/ui/Note';
import { PageDock } from '~/shell/ui/page/PageDock';
import { SpeechControls } from '~/speech/player/SpeechControls';
import type { Reader } from './useReader';
import './reader.css';

interface ReaderPageProps {
  section?: Section;
  title: string;
  load: Pick<Load<{ text: string }>, 'data' | 'error' | 'loading' | 'reload'>;
  reader: Reader;
  /** These three show once the text has loaded. */
  listenKey: ReactNode;
  askBar: ReactNode;
  children: ReactNode;
}

/** The frame of a document or note: its text in an area that scrolls, and under that the player and the ask bar. */
export function ReaderPage({ section, title, load, reader, listenKey, askBar, children }: ReaderPageProps) {
  const t = useTranslate();
  const { setArea, listen, follow } = reader;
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
        <LoadState of={load} empty={data?.text.trim() === '' && t('doc.empty')} />
        {data && children}
      </main>
      <PageDock>
        {follow.detached && (
          <div className="reader-follow">
            <FollowPill onPress={follow.resume} />
          </div>
        )}
        {listen.error && <Note failed>{listen.error}</Note>}
        <SpeechControls />
        {data && askBar}
      </PageDock>
    </div>
  );
}
