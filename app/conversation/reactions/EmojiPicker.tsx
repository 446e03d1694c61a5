/*
 * Lets the user pick one emoji as a reaction, from tabs of groups or by a search over emoji names.
 * Typed and dictated text take the same path: an emoji in it is chosen at once, and other text
 * becomes the query. While there is a query the tabs are hidden and the grid shows what was found.
 * Each key of the grid reports through `onChoose`, with an empty text when it is the current
 * reaction.
 */
import { useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { classNames } from '~/lib/dom/classNames';
import { DictateButton } from '~/shell/controls/mic/DictateButton';
import { emojiGroups, firstEmoji, recentReactions, searchEmoji } from './emojiLists';
import { isSameEmoji } from './myReaction';

export interface EmojiChoice {
  /** The user's reaction to the message. */
  mine: string;
  /** Called with an empty text to remove the reaction. */
  onChoose: (emoji: string) => void;
}

export function EmojiKey({ emoji, className, mine, onChoose }: EmojiChoice & { emoji: string; className: string }) {
  // Pressing the reaction that is already set removes it: with 👍 as `mine`, the 👍 key calls
  // `onChoose` with an empty text.
  const chosen = isSameEmoji(emoji, mine);
  return (
    <button
      type="button"
      className={classNames(className, chosen && 'on')}
      aria-pressed={chosen}
      onClick={() => onChoose(chosen ? '' : emoji)}
    >
      {emoji}
    </button>
  );
}

/**
 * The names are imported on demand, so they are only fetched once a picker is shown.
 */
const loadNames = async () => (await import('./emojiNames')).EMOJI_NAMES;

/** All emojis: by group, by name, or typed with the keyboard's own picker. */
export function EmojiPicker({ mine, onChoose }: EmojiChoice) {
  const t = useTranslate();
  // Undefined until the names have arrived. A search finds nothing until then, and the hint that
  // there are no results waits for them too.
  const names = useLoad('emoji names', loadNames).data;
  // Read once, when the picker mounts, so the tabs keep their positions while it is open.
  const [recent] = useState(recentReactions);
  const [query, setQuery] = useState('');
  // An index into `tabs`. It is also the key of the grid, so another tab mounts a new grid instead
  // of changing the old one.
  const [tab, setTab] = useState(0);

  const groups = emojiGroups.map(({ id, icon, emojis }) => ({ label: t(`thread.react.g.${id}`), icon, emojis }));
  // Without recent reactions their tab is left out, and index 0 is the first group.
  const tabs = recent.length ? [{ label: t('thread.react.recent'), icon: '🕘', emojis: recent }, ...groups] : groups;
  const searching = query.trim() !== '';
  const shown = searching ? searchEmoji(names ?? [], query) : (tabs[tab]?.emojis ?? []);

  const type = (text: string) => {
    const emoji = firstEmoji(text);
    if (emoji) onChoose(emoji);
    else setQuery(text);
  };
  const prompt = t('thread.react.type');
  return (
    <div className="react-more" data-testid="react-picker">
      <div className="react-search">
        <input
          className="input react-type"
          type="search"
          data-testid="react-type"
          inputMode="search"
          enterKeyHint="search"
          autoComplete="off"
          placeholder={prompt}
          aria-label={prompt}
          value={query}
          onChange={(event) => type(event.target.value)}
        />
        <DictateButton prompt={prompt} onHeard={type} />
      </div>
      {!searching && (
        <div className="react-tabs" role="tablist" aria-label={t('thread.react.more')}>
          {tabs.map(({ label, icon }, index) => (
            <button
              key={icon}
              type="button"
              role="tab"
              className={index === tab ? 'on' : undefined}
              aria-selected={index === tab}
              aria-label={label}
              title={label}
              onClick={() => setTab(index)}
            >
              {icon}
            </button>
          ))}
        </div>
      )}
      {searching && names && shown.length === 0 && (
        <p className="hint" role="status" data-testid="react-none">
          {t('thread.react.none')}
        </p>
      )}
      <fieldset key={tab} className="react-grid" aria-label={searching ? query : tabs[tab]?.label}>
        {shown.map((emoji) => (
          <EmojiKey key={emoji} className="react-cell" emoji={emoji} mine={mine} onChoose={onChoose} />
        ))}
      </fieldset>
    </div>
  );
}
