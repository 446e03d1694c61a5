import { Search } from 'lucide-react';
import { useState } from 'react';
import { useNavigationType, useSearchParams } from 'react-router';
import { useTranslate } from '~/i18n/runtime';
import { DictateButton } from '~/shell/controls/mic/DictateButton';

/** The search box of the index. Its text lives in the address, as `q`. */
export function SettingsSearch({ query }: { query: string }) {
  const label = useTranslate()('settings.find');
  const [, setParams] = useSearchParams();

  // The address lags behind the typing, so the box only takes its text from a navigation that it did not cause.
  const [typed, setTyped] = useState(query);
  const [seenQuery, setSeenQuery] = useState(query);
  const causedHere = useNavigationType() === 'REPLACE';
  if (query !== seenQuery) {
    setSeenQuery(query);
    if (!causedHere) setTyped(query);
  }

  const search = (q: string) => {
    setTyped(q);
    setParams(q ? { q } : {}, { replace: true, preventScrollReset: true });
  };

  return (
    <search className="settings-search">
      <Search aria-hidden />
      <input
        type="search"
        className="input"
        aria-label={label}
        placeholder={label}
        autoCapitalize="off"
        autoCorrect="off"
        enterKeyHint="search"
        value={typed}
        onChange={(event) => search(event.target.value)}
      />
      <DictateButton prompt={label} onHeard={search} />
    </search>
  );
}
