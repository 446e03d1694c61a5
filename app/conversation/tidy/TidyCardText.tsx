import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import './tidyCard.css';

/** The tidied version of a message. One with several lines may be a picture made of characters, and is not wrapped. */
export function TidyCardText({ text }: { text: string }) {
  const t = useTranslate();
  const isArt = text.includes('\n');
  return (
    <p>
      <span className="tidy-card-label">{t('composer.tidy.card', { tidy: '' })}</span>
      <span className={classNames('tidy-card-text', isArt && 'art')} data-testid={isArt ? 'tidy-art' : 'tidy-text'}>
        {text}
      </span>
    </p>
  );
}
