import { type RefObject, type SubmitEvent, useEffect } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { DictateButton } from '~/shell/controls/mic/DictateButton';
import { keepFocus } from '~/shell/gestures/keyboard';

interface SearchBoxProps {
  inputRef: RefObject<HTMLInputElement | null>;
  query: string;
  onType: (query: string) => void;
  onDictate: (query: string) => void;
  onEnter: () => void;
}

/** The query's box. It opens focused, with the last query selected so that typing replaces it. */
export function SearchBox({ inputRef, query, onType, onDictate, onEnter }: SearchBoxProps) {
  const t = useTranslate();
  const label = t('search.placeholder');
  useEffect(() => {
    inputRef.current?.focus();
    inputRef.current?.select();
  }, [inputRef]);

  const submit = (event: SubmitEvent) => {
    event.preventDefault();
    onEnter();
    inputRef.current?.blur();
  };
  const clear = () => {
    onType('');
    inputRef.current?.focus();
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: a search element cannot be submitted
    <form className="room-filter search-field" role="search" onSubmit={submit}>
      <input
        ref={inputRef}
        className="grow-box"
        type="search"
        value={query}
        placeholder={label}
        aria-label={label}
        autoCapitalize="off"
        autoComplete="off"
        autoCorrect="off"
        spellCheck={false}
        enterKeyHint="search"
        onChange={(event) => onType(event.target.value)}
      />
      {query ? (
        <button
          type="button"
          className="clear-text"
          aria-label={t('search.clear')}
          title={t('search.clear')}
          onPointerDownCapture={keepFocus}
          onClick={clear}
        >
          ×
        </button>
      ) : (
        <DictateButton onHeard={onDictate} prompt={label} />
      )}
    </form>
  );
}
