import { ArrowUpRight } from 'lucide-react';
import { Fragment } from 'react';
import { openExternal } from '~/core/native/links';
import { useLanguage, useTranslate } from '~/i18n/runtime';
import { useLibraryActions } from '~/media/page/mediaContext';
import { useMusic } from '~/media/player/MusicPlayer';
import { artistChannel, youtubeIdOf } from '~/media/player/mediaNames';
import { Key } from '~/shell/ui/Key';
import type { AboutItem } from './aboutItem';
import { type Fact, factsOf, lookUpLinks } from './lookUps';

/** Marks a key that opens something outside the app. */
export const OutsideMark = () => <ArrowUpRight className="outside-mark" size="1em" aria-hidden />;

function Moods({ ids }: { ids: string[] }) {
  const t = useTranslate();
  const radio = useMusic((data) => data.mood);
  return (
    <div data-testid="media-about-moods">
      <dt>{t('media.aboutMoods')}</dt>
      <dd>
        {ids.map((id, index) => {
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

/** What is known about an item. `leave` closes the sheet and then runs an action. */
export function AboutFacts({ item, leave }: { item: AboutItem; leave: (action: () => void) => void }) {
  const t = useTranslate();
  const { onChannel } = useLibraryActions();
  const facts = factsOf(item);
  const moods = (item.kind === 'music' && item.moods) || [];
  if (!facts.length && !moods.length) return null;

  const renderValue = ({ label, value = '', url }: Fact) => {
    if (label === 'media.aboutArtist' && onChannel) {
      const channel = artistChannel(value, item.channel?.name, youtubeIdOf(item.uri));
      return (
        <Key look="link" onClick={() => leave(() => onChannel(channel))}>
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
    <dl className="about-facts">
      {facts.map((fact) => (
        <div key={fact.label}>
          <dt>{t(fact.label)}</dt>
          <dd>{renderValue(fact)}</dd>
        </div>
      ))}
      {moods.length > 0 && <Moods ids={moods} />}
    </dl>
  );
}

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
