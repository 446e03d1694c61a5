/*
 * Keeps a small dialogue with the server: a question goes out, a query comes back, and the user
 * either takes it or says what to change. The list of tries is the memory of that dialogue and
 * goes along with each new request, the latest try carrying the user's note. Whether a change is
 * being written decides what the main key and Enter do: without one they use the newest query,
 * otherwise they ask again.
 */
import { type ComponentProps, useEffect, useRef, useState } from 'react';
import { AutoGrowLine } from '~/composer/box/AutoGrowLine';
import { ApiError, refusalStatus } from '~/core/model/apiError';
import { usePageServer } from '~/core/net/pageServer';
import { composeSearch, type SearchTry } from '~/core/search/search';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { cut } from '~/lib/text';
import { Sheet } from '~/shell/overlay/Sheet';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import './compose.css';

const maxQuestion = 500;
const maxChange = 300;

function failureText(t: Translate, error: Error): string {
  if (!(error instanceof ApiError)) return t('search.composeFailed');
  // Both a "no_model" code and a 503 get the text about the missing model, whatever message the
  // error carries.
  if (error.payload.code === 'no_model' || refusalStatus(error) === 503) return t('search.composeNoModel');
  // An empty message would show as a blank note, hence the general text in its place.
  return error.message || t('search.composeFailed');
}

/** A labelled box that takes the focus when it appears. */
function Line({ label, ...rest }: { label: string } & ComponentProps<typeof AutoGrowLine>) {
  const box = useRef<HTMLTextAreaElement>(null);
  // Runs once for each box that appears. The change box is only rendered after the user asks for a
  // change, so it takes the focus from the question at that moment.
  useEffect(() => {
    box.current?.focus();
    // With the text selected, typing replaces the words that the sheet started with.
    box.current?.select();
  }, []);
  return (
    <label className="field">
      <span>{label}</span>
      <AutoGrowLine ref={box} className="input" autoCapitalize="sentences" enterKeyHint="go" {...rest} />
    </label>
  );
}

interface ComposeQuerySheetProps {
  /** What the question starts as. */
  words: string;
  onUse: (query: string) => void;
  onClose: () => void;
}

/** Has the server's assistant write a search query from a question, and try again until it fits. */
export function ComposeQuerySheet({ words, onUse, onClose }: ComposeQuerySheetProps) {
  const t = useTranslate();
  const asking = useAction({ quiet: true });
  const server = usePageServer();
  // `words` only sets the first value; the sheet doesn't follow later changes to it. The cut keeps
  // it within the limit that the box sets for typing.
  const [question, setQuestion] = useState(cut(words, maxQuestion));
  const [tries, setTries] = useState<SearchTry[]>([]);
  const [serverNote, setServerNote] = useState('');
  /** What the user wants changed; undefined unless they have asked for a change. */
  const [change, setChange] = useState<string>();
  const newest = tries.at(-1);
  // An empty text already counts as a change being written, so the newest query stops being usable
  // as soon as the change box opens.
  const usable = change === undefined ? newest : undefined;
  // Only a blank question or a running request blocks; a blank change may be sent.
  const blocked = asking.busy || !question.trim();

  const ask = async () => {
    // The note goes on a copy of the newest try, as the state isn't touched until an answer is in.
    // With tries A and B and the change "only this year", the request carries A and B with that
    // note, and answer C makes the list A, B, C. The first request carries an empty list.
    const tried = newest ? [...tries.slice(0, -1), { ...newest, note: change?.trim() ?? '' }] : [];
    const { q, note } = await composeSearch(question.trim(), tried, server);
    setServerNote(note);
    // A blank answer leaves the tries and the change box as they were, so the same request can be
    // sent again.
    if (!q.trim()) return asking.setError(t('search.composeFailed'));
    setTries([...tried, { q, note: '' }]);
    // Closes the change box, which makes the query just added the usable one.
    setChange(undefined);
  };
  const go = () => {
    // Enter in either box comes here without passing the key's disabled state, so the check has to
    // be repeated.
    if (blocked) return;
    if (usable) onUse(usable.q);
    else void asking.run('ask', ask);
  };
  const askLabel = newest ? 'search.composeTryAgain' : 'search.composeGo';
  const mainLabel = usable ? 'search.composeUse' : askLabel;

  return (
    <Sheet label={t('search.compose')} className="compose-query" testId="search-compose" onClose={onClose}>
      <Line
        label={t('search.composeAsk')}
        placeholder={t('search.composePlaceholder')}
        value={question}
        maxLength={maxQuestion}
        readOnly={asking.busy}
        data-testid="search-compose-ask"
        onChange={(event) => setQuestion(event.target.value)}
        onEnter={go}
      />
      <ol aria-live="polite">
        {tries.map((one, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: tries are only ever added at the end
          <li key={index}>
            <code data-testid={one === newest ? 'search-compose-query' : undefined}>{one.q}</code>
            {one.note && <p className="hint">{t('search.composeYouSaid', { note: one.note })}</p>}
          </li>
        ))}
      </ol>
      {serverNote && <Note testId="search-compose-note">{serverNote}</Note>}
      {asking.error && (
        <Note failed testId="search-compose-error">
          {failureText(t, asking.error)}
        </Note>
      )}
      {change !== undefined && (
        <Line
          label={t('search.composeChange')}
          placeholder={t('search.composeChangeHint')}
          value={change}
          maxLength={maxChange}
          readOnly={asking.busy}
          data-testid="search-compose-change"
          onChange={(event) => setChange(event.target.value)}
          onEnter={go}
        />
      )}
      <KeyRow>
        <Key onClick={onClose}>{t('common.cancel')}</Key>
        {usable && (
          <Key data-testid="search-compose-again" onClick={() => setChange('')}>
            {t('search.composeNotQuite')}
          </Key>
        )}
        <Key
          look="primary"
          busy={asking.busy}
          disabled={!question.trim()}
          data-testid={usable ? 'search-compose-use' : 'search-compose-go'}
          onClick={go}
        >
          {t(asking.busy ? 'search.composeWriting' : mainLabel)}
        </Key>
      </KeyRow>
    </Sheet>
  );
}
