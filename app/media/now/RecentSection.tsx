/*
 * Shows what was played lately, one kind at a time, with a strip to switch between kinds. The kind
 * is the user's pick or else a guess from the playing item and the recent books and podcasts; it
 * then selects which of three list components is drawn. Features decide which kinds the strip
 * offers.
 */
import { useState } from 'react';
import type { NowPlaying } from '~/core/api/media/music';
import { useSpeechMusicLogEnabled, useSpeechRecentEnabled } from '~/core/net/features/featureHooks';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useRecentMedia } from '~/media/library/useRecentMedia';
import { ToggleStrip } from '~/media/ui/choices/ToggleStrip';
import { RecentReplies } from '~/speech/sheet/lists/RecentReplies';
import { MusicAroundList } from '~/speech/song/log/MusicAroundList';
import { guessKind, isSurelyMusic } from './recentKind';

const LazyLibraryList = lazyPart(async () => (await import('~/media/library/LibraryList')).LibraryList);

/**
 * Value and label stand together, and the strip keeps this order. `as const` keeps the values
 * literal, so the type below follows from this list.
 */
const kinds = [
  { value: 'music', label: 'media.kindMusic' },
  { value: 'podcast', label: 'media.kindPodcasts' },
  { value: 'book', label: 'media.kindBooks' },
  { value: 'chats', label: 'media.kindChats' },
  { value: 'bed', label: 'media.kindBacking' },
  { value: 'sing_out', label: 'media.kindOutros' },
] as const;

type RecentKind = (typeof kinds)[number]['value'];

/**
 * The last line gets only "music", "podcast" or "book", as the other kinds have returned by then.
 */
function RecentList({ kind, now }: { kind: RecentKind; now: NowPlaying }) {
  if (kind === 'chats') return <RecentReplies head={false} />;
  if (kind === 'bed' || kind === 'sing_out') return <MusicAroundList kind={kind} />;
  return <LazyLibraryList kind={kind} player={now} />;
}

/** What was played lately, at first of the kind that plays now. */
export function RecentSection({ now, head }: { now: NowPlaying; head: boolean }) {
  const t = useTranslate();
  const [picked, setPicked] = useState<RecentKind>();
  const hasReplies = useSpeechRecentEnabled();
  const hasMusicLog = useSpeechMusicLogEnabled();
  // A pick or a surely musical item makes the guess needless, and both lookups then get undefined
  // in place of a kind.
  const guesses = !picked && !isSurelyMusic(now);
  const books = useRecentMedia(guesses ? 'book' : undefined, 'recent', now.uri || now.path);
  const podcasts = useRecentMedia(guesses ? 'podcast' : undefined, 'recent', now.uri || now.path);
  const kind = picked ?? guessKind(now, books.items, podcasts.items);
  // Until a kind is picked or guessed, nothing is drawn.
  if (!kind) return null;

  // A kind that is not named here is always offered; "chats" needs the replies feature, and the
  // last two kinds share the music log feature.
  const offered: Partial<Record<RecentKind, boolean>> = { chats: hasReplies, bed: hasMusicLog, sing_out: hasMusicLog };
  const choices = kinds
    .filter(({ value }) => offered[value] ?? true)
    .map(({ value, label }) => ({ value, label: t(label) }));
  return (
    <section className="now-recent" aria-label={t('media.recent')} data-testid="now-recent" data-kind={kind}>
      {head && <h3 className="media-heading">{t('media.recent')}</h3>}
      <ToggleStrip
        label={t('media.recent')}
        value={kind}
        choices={choices}
        onChoose={setPicked}
        testId="now-recent-kinds"
      />
      <RecentList key={kind} kind={kind} now={now} />
    </section>
  );
}
