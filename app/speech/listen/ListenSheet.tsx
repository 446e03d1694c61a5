/*
 * Shows the full controls of a reading: a seek line with chapters, transport keys, mute, stop,
 * speed and volume. State and commands come from useListenPlayer, so the sheet follows the same
 * store as the bar; it keeps no state of its own. The speed and volume part reads the store
 * directly and can therefore be used without the sheet.
 */
import { formatClock } from '~/i18n/formatClock';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { Button } from '~/shell/ui/Button';
import { Note } from '~/shell/ui/Note';
import { Pill } from '~/shell/ui/Pill';
import { ParagraphBackIcon, ParagraphNextIcon, StopIcon } from '~/speech/player/kit/icons';
import { PlayerKey } from '~/speech/player/kit/PlayerKey';
import { PlayerSheet } from '~/speech/sheet/frame/SheetFrame';
import { MutePill, SpeedKeys, VolumeKeys } from '~/speech/sheet/Knobs';
import { chapterAt, listenStateText, useListenPlayer } from './useListenPlayer';
import { useOrgListen } from './useOrgListen';
import './ListenSheet.css';

const jumpSeconds = 15;

/** The speed and volume of notes and documents, which have a player of their own. */
export function OrgListenKnobs() {
  // Before the first answer st is null and the knobs get undefined. They also work while nothing
  // is read, since the store applies speed and volume to the idle state too.
  const { st, control } = useOrgListen();
  return (
    <>
      <SpeedKeys speed={st?.speed} send={control} />
      <VolumeKeys volume={st?.volume} muted={st?.muted} send={control} />
    </>
  );
}

/** All controls of a note or document that is read aloud. */
export function ListenSheet({ onClose }: { onClose: () => void }) {
  const t = useTranslate();
  const { st, error, control, playing, hasPosition, openPage, seek, mainKey } = useListenPlayer();
  // Stands after the hooks, because React needs the same hooks in the same order at each render.
  // It doesn't call onClose, so the owner still counts the sheet as open.
  if (st.state === 'idle') return null;

  // While the audio is prepared there is no position to move from, so the moving keys and mute are
  // off; stop, speed and volume stay usable.
  const disabled = !hasPosition;
  // During a drag seek.pos is the dragged position, so the chapter title changes before any seek
  // is sent.
  const chapter = chapterAt(st, seek.pos);
  // A single chapter offers nothing to choose, so it gets no list, marks or snapping; its title
  // still shows on the seek line.
  const chapters = st.chapters.length > 1 ? st.chapters : [];
  // Closes first and then acts, so the sheet doesn't stay open over the page that is opened or
  // after a stop.
  const closeAnd = (action: () => unknown) => () => {
    onClose();
    action();
  };
  // The signed seconds go to "skip" as they are: -15 is labelled −15, and 15 is labelled +15. The
  // store clamps the target, so going back 15 from second 10 lands on 0.
  const jumpKey = (label: string, by: number) => (
    <PlayerKey className="jump skip15" label={label} disabled={disabled} onClick={() => control('skip', by)}>
      {by < 0 ? `−${-by}` : `+${by}`}
    </PlayerKey>
  );

  // The overrides must follow the spread of seek, or its plain valueText would replace the one
  // with the chapter's name. The list marks the current chapter by object identity, which works
  // because chapterAt returns an element of the same st.chapters.
  return (
    <PlayerSheet
      label={t('listen.controls')}
      className="listen-sheet"
      onClose={onClose}
      paused={!playing}
      kicker={listenStateText(t, st.state) || t('speech.speaking')}
      title={
        openPage ? (
          <button type="button" className="sheet-title link" onClick={closeAnd(openPage)}>
            {st.title}
          </button>
        ) : (
          st.title
        )
      }
      lead={error && <Note failed>{error}</Note>}
      seek={{
        ...seek,
        className: 'listen-scrub',
        disabled,
        title: chapter?.title ?? st.title,
        titleClassName: chapter && 'media-chapter',
        time: seek.valueText,
        valueText: chapter ? `${chapter.title}, ${seek.valueText}` : seek.valueText,
        chapters,
        marks: chapters.map(({ start }) => start),
        snap: chapters.length > 0,
      }}
      transport={
        <>
          {jumpKey(t('listen.back15'), -jumpSeconds)}
          <PlayerKey label={t('listen.prevParagraph')} disabled={disabled} onClick={() => control('prev')}>
            <ParagraphBackIcon />
          </PlayerKey>
          <PlayerKey className="main big" atOnce {...mainKey} />
          <PlayerKey label={t('listen.nextParagraph')} disabled={disabled} onClick={() => control('next')}>
            <ParagraphNextIcon />
          </PlayerKey>
          {jumpKey(t('listen.ahead15'), jumpSeconds)}
        </>
      }
    >
      {chapters.length > 0 && (
        <ol className="listen-chapters" aria-label={t('listen.chapters')}>
          {chapters.map((each) => (
            <li key={each.start}>
              <Button
                className={classNames('listen-chapter', each === chapter && 'on')}
                aria-current={each === chapter || undefined}
                disabled={disabled}
                onClick={() => control('seek', each.start)}
              >
                {each.title}
                <span className="sheet-time">{formatClock(each.start)}</span>
              </Button>
            </li>
          ))}
        </ol>
      )}
      <div className="pills">
        <MutePill muted={st.muted} disabled={disabled} onClick={() => control('mute')} />
        <Pill onClick={closeAnd(() => control('stop'))}>
          <StopIcon /> {t('org.stopListening')}
        </Pill>
      </div>
      <OrgListenKnobs />
    </PlayerSheet>
  );
}
