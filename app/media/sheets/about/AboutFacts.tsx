/*
 * Renders the facts of a media item as a list of terms, and chips that look it up elsewhere. The
 * facts come from `factsOf`; each value becomes a key to the artist's channel, a key to an outside
 * address or plain text. Music can add a line of moods, compared with the radio's current one.
 * Opening a channel sets local state, which mounts the lazily loaded page over the list.
 */
import { ArrowUpRight } from 'lucide-react';
import { Fragment, useState } from 'react';
import { openExternal } from '~/core/native/links';
import { useFeature } from '~/core/net/features/featureHooks';
import { useLanguage, useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useMusic } from '~/media/player/MusicPlayer';
import { artistChannel, type ChannelRef, youtubeIdOf } from '~/media/player/mediaNames';
import { useServiceServer } from '~/shell/controls/servers/serviceServer';
import { Key } from '~/shell/ui/Key';
import type { AboutItem } from './aboutItem';
import { type Fact, factsOf, lookUpLinks } from './lookUps';

const LazyChannelPage = lazyPart(async () => (await import('~/media/sheets/channel/ChannelPage')).ChannelPage);

/** Marks a key that opens something outside the app. */
export const OutsideMark = () => <ArrowUpRight className="outside-mark" size="1em" aria-hidden />;

function Moods({ ids }: { ids: string[] }) {
  const t = useTranslate();
  // The radio's mood data may be absent: ids then show as they are, and none is marked as current.
  const radio = useMusic((data) => data.mood);
  return (
    <div data-testid="media-about-moods">
      <dt>{t('media.aboutMoods')}</dt>
      <dd>
        {ids.map((id, index) => {
          // An id that the radio does not list, or lists without a label, stands for itself.
          const mood = radio?.moods.find((known) => known.id === id)?.label || id;
          return (
            <Fragment key={id}>
              {index > 0 && ' · '}
              {id === radio?.id ? <b>{t('media.aboutMoodNow', { mood })}</b> : mood}
            </Fragment>
          );
        })}
        <p className="hint">{t('media.aboutMoodsNote')}</p>
      </dd>
    </div>
  );
}

/** What is known about an item. The artist's channel opens over it. */
export function AboutFacts({ item }: { item: AboutItem }) {
  const t = useTranslate();
  const hasChannels = useFeature('music_channel', useServiceServer('/music'));
  const [opened, setOpened] = useState<ChannelRef>();
  const facts = factsOf(item);
  // Moods count for music alone; other kinds get an empty list.
  const moods = (item.kind === 'music' && item.moods) || [];
  // Without facts or moods there is no list at all, not an empty frame.
  if (!facts.length && !moods.length) return null;

  // The artist is tested first, so where the server has channels, the name opens the channel even
  // if the fact has an address. Without that feature it falls through to the address, or to plain
  // text.
  const renderValue = ({ label, value = '', url }: Fact) => {
    if (label === 'media.aboutArtist' && hasChannels) {
      const channel = artistChannel(value, item.channel?.name, youtubeIdOf(item.uri));
      return (
        <Key look="link" onClick={() => setOpened(channel)}>
          {value}
        </Key>
      );
    }
    if (!url) return value;
    return (
      <Key look="link" onClick={() => openExternal(url)}>
        {value}
        <OutsideMark />
      </Key>
    );
  };
  return (
    <>
      <dl className="about-facts">
        {facts.map((fact) => (
          <div key={fact.label}>
            <dt>{t(fact.label)}</dt>
            <dd>{renderValue(fact)}</dd>
          </div>
        ))}
        {moods.length > 0 && <Moods ids={moods} />}
      </dl>
      {opened && <LazyChannelPage who={opened} onClose={() => setOpened(undefined)} />}
    </>
  );
}

/**
 * Builds the links in the user's language. The label is the key, so labels must differ within one
 * item.
 */
export function LookUpChips({ item }: { item: AboutItem }) {
  const t = useTranslate();
  const language = useLanguage();
  return (
    <section className="about-chips">
      <h3 className="media-heading">{t('media.aboutLookUp')}</h3>
      {lookUpLinks(t, item, language).map(({ label, url }) => (
        <button key={label} type="button" className="pill" onClick={() => openExternal(url)}>
          {label}
          <OutsideMark />
        </button>
      ))}
    </section>
  );
}
