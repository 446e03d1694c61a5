import type { ComponentProps, ReactNode } from 'react';
import type { PracticeCatalog, PracticeItem } from '~/core/api/media/practice';
import { formatAgo } from '~/i18n/formatAgo';
import { useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { ChoiceItems, MediaListTools } from '~/media/ui/lists/MediaListTools';
import { MediaRow, NearRows } from '~/media/ui/lists/MediaRow';
import { type LabelledChoice, useMediaChoice } from '~/media/ui/mediaChoice';
import { ProfileCard } from '~/media/ui/ProfileCard';
import { useInnerPage } from '~/shell/nav/scroll/scrollPlaces';
import { type Heading, latestFirst, savedText } from './headings';

/** What the teachers, styles and body areas views have in common. */
export interface HeadingViewProps {
  catalog: PracticeCatalog;
  /** In seconds. */
  now: number;
  query: string;
  setQuery: (text: string) => void;
  onFilterOpen: () => void;
  renderRow: (item: PracticeItem) => ReactNode;
}

interface HeadingRowProps {
  heading: Heading;
  now: number;
  art?: ReactNode;
  /** The end of the line under the name. */
  more?: string | false;
  openLabel: string;
  onOpen: () => void;
}

export function HeadingRow({ heading, now, art, more, openLabel, onOpen }: HeadingRowProps) {
  const t = useTranslate();
  return (
    <MediaRow
      testId="practice-heading"
      art={art}
      title={heading.name}
      titleKey={{ 'aria-label': openLabel, onClick: () => onOpen() }}
      sub={dotted(savedText(t, heading), more)}
      badge={heading.last > 0 && formatAgo(t, now - heading.last)}
    />
  );
}

interface HeadingPageProps extends Omit<ComponentProps<typeof ProfileCard>, 'name' | 'mine'> {
  heading: Heading;
  name?: string;
  /** The end of the line about the user's practices. */
  more: string | false;
  renderRow: HeadingViewProps['renderRow'];
}

/** A heading's card, and its practices. */
export function HeadingPage({ heading, name, more, renderRow, ...card }: HeadingPageProps) {
  const t = useTranslate();
  useInnerPage(card.onBack);
  return (
    <>
      <ProfileCard {...card} name={name || heading.name} mine={dotted(savedText(t, heading), more)} />
      <NearRows lines={latestFirst(heading.practices)} keyOf={({ id }) => String(id)}>
        {renderRow}
      </NearRows>
      <p className="hint">{t('media.practiceHint')}</p>
    </>
  );
}

/** A view's stored filter by one top-level style, with its pill. The menu lists `offered`, of all the `known` names. */
export function useTopStyle(storageKey: string, known: string[], offered: string[]) {
  const all = useTranslate()('media.practiceStyleAll');
  const [value, choose] = useMediaChoice(storageKey, known, '');
  const options: LabelledChoice<string>['options'] = ['', ...offered].map((style) => [style, style || all]);
  const clear = () => choose('');
  return {
    value,
    label: value || all,
    options,
    choose,
    clear,
    pills: value ? [{ key: 'top', label: value, clear }] : [],
  };
}

interface TopStyleToolsProps<Sort extends string>
  extends Pick<HeadingViewProps, 'query' | 'setQuery' | 'onFilterOpen'> {
  id: string;
  placeholder: string;
  top: ReturnType<typeof useTopStyle>;
  sort: LabelledChoice<Sort>;
}

/** The find box, the filter by top-level style and the sort menu above a list of headings. */
export function TopStyleTools<Sort extends string>({ top, sort, ...tools }: TopStyleToolsProps<Sort>) {
  const t = useTranslate();
  return (
    <MediaListTools
      {...tools}
      show={top.label}
      sort={sort}
      pills={top.pills}
      onClearAll={top.clear}
      filterMenu={(close) => <ChoiceItems of={top} close={close} />}
      sortMenuLabel={t('media.practiceSortHead')}
    />
  );
}
