import { type RefObject, type SubmitEvent, useEffect, useEffectEvent } from 'react';
import { useNavigationType } from 'react-router';
import { useTranslate } from '~/i18n/runtime';
import { DictateButton } from '~/shell/controls/mic/DictateButton';
import { keepFocus } from '~/shell/gestures/keyboard';
import { closeTouchKeyboard } from '~/shell/gestures/searchKey';

interface SearchBoxProps {
  inputRef: RefObject<HTMLInputElement | null>;
  query: string;
  onType: (query: string) => void;
  onClear: () => void;
  onDictate: (query: string) => void;
  onEnter: () => void;
}

/** Whether the search was open before, since the app was loaded. Only then can the user come back to it. */
let wasOpen = false;

/**
 * The query's box. It opens focused, with the last query selected so that typing replaces it. Whoever comes back from a
 * result wants to read the others, without the keyboard over them.
 */
export function SearchBox({ inputRef, query, onType, onClear, onDictate, onEnter }: SearchBoxProps) {
  const t = useTranslate();
  const label = t('search.placeholder');
  const isBack = useNavigationType() === 'POP';
  const focusFirst = useEffectEvent(() => {
    if (!isBack || !wasOpen) {
      inputRef.current?.focus();
      inputRef.current?.select();
    }
    wasOpen = true;
  });
  useEffect(() => focusFirst(), []);

  const submit = (event: SubmitEvent) => {
    event.preventDefault();
    onEnter();
    if (inputRef.current) closeTouchKeyboard(inputRef.current);
  };
  const clear = () => {
    onClear();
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
