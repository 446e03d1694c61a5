import { useState } from 'react';
import { searchOrg } from '~/core/api/organiser/org';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import type { OrgConfig } from '~/organiser/note/orgConfig';
import { SearchField } from '~/shell/controls/ListToolsBar';
import { useInnerPage } from '~/shell/nav/scroll/scrollPlaces';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Section } from '~/shell/ui/rows/Section';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';
import { ViewList } from './ViewList';

const debounceMs = 250;
const leastLetters = 2;

interface NoteSearchProps {
  server: string;
  config: OrgConfig;
  onClose: () => void;
}

/** Finds headings and files by their words. It opens in place of the lists. */
export function NoteSearch({ server, config, onClose }: NoteSearchProps) {
  const t = useTranslate();
  const [query, setQuery] = useState('');
  const [all, setAll] = useState(false);
  useInnerPage(onClose);

  const words = query.trim();
  const found = useLoad(
    words.length < leastLetters ? null : [words, all, server],
    async (signal) => {
      const { items } = await searchOrg(words, { all, signal, server });
      return items.map((item) => ({ ...item, server }));
    },
    { debounceMs, keepPrevious: 'briefly' },
  );
  const hits = found.data ?? [];
  return (
    <>
      <SearchField query={query} setQuery={setQuery} placeholder={t('org.search')} autoFocus />
      <Section>
        <SwitchRow label={t('org.agentNotesToo')} checked={all} onChange={setAll} />
      </Section>
      {words.length >= leastLetters && (
        <LoadState of={found} loadingText={t('org.searching')} empty={hits.length === 0 && t('org.nothingInOrg')} />
      )}
      {hits.length > 0 && <ViewList title={t('org.orgNotes')} items={hits} config={config} />}
    </>
  );
}
