import { contactMail, sourceRepository } from '~/core/buildSettings';
import { useFeature } from '~/core/net/features/featureHooks';
import { WebLink } from '~/devices/WebLink';
import { useLanguage, useTranslate } from '~/i18n/runtime';
import { NewsList } from '~/news/NewsList';
import { newsEntries } from '~/news/newsEntries';
import { Mark } from '~/shell/brand/Mark';
import { Wordmark } from '~/shell/brand/Wordmark';
import { SubPage } from '~/shell/nav/SubPage';
import { AboutFacts } from './AboutFacts';
import { credits } from './credits';
import './about.css';

function Description() {
  const t = useTranslate();
  const org = useFeature('org');
  const music = useFeature('music');
  const separator = ['zh', 'ja'].includes(useLanguage()) ? '' : ' ';
  const sentences = [t('about.what'), org && t('about.whatOrg'), music && t('about.whatMusic')];
  return <p>{sentences.filter(Boolean).join(separator)}</p>;
}

function WhatsNew() {
  const t = useTranslate();
  return (
    <section aria-labelledby="whats-new" data-testid="news">
      <h2 id="whats-new">{t('about.whatsNew')}</h2>
      <NewsList news={newsEntries} />
    </section>
  );
}

function Credits() {
  const t = useTranslate();
  return (
    <section aria-labelledby="built-on">
      <h2 id="built-on">{t('about.builtOn')}</h2>
      <ul className="about-credits">
        {credits.map(({ name, url, licence }) => (
          <li key={name}>
            <WebLink url={url}>{name}</WebLink> <span className="hint">{licence}</span>
          </li>
        ))}
      </ul>
    </section>
  );
}

function Source() {
  const t = useTranslate();
  const ownerAndName = sourceRepository.split('/').slice(-2).join('/');
  return (
    <>
      <WebLink url={sourceRepository} className="key">
        {t('about.source', { repo: ownerAndName })}
      </WebLink>
      <small>
        {t('about.licence')}
        {contactMail && (
          <>
            {` ${t('about.enterprise')} `}
            <a href={`mailto:${contactMail}`}>{contactMail}</a>
          </>
        )}
      </small>
    </>
  );
}

/** What the app is, which build runs, what is new in it, and what it is built on. */
export function AboutPage() {
  const t = useTranslate();
  return (
    <SubPage title={t('about.title')} className="about-page">
      <div className="about-brand">
        <Mark size={160} />
        <div className="wordmark">
          <Wordmark />
        </div>
        <p>{t('about.tagline')}</p>
      </div>
      <Description />
      <AboutFacts />
      <WhatsNew />
      <Credits />
      {sourceRepository && <Source />}
    </SubPage>
  );
}
