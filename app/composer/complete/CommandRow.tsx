/*
 * Renders a command as a row with two sibling buttons: one reports a pick to the parent, the other
 * switches the description between its gist and the full text. Expanding stays inside the row and
 * never calls `onPick`.
 */
import { Info } from 'lucide-react';
import { useState } from 'react';
import type { Command } from '~/core/api/conversations/conversations';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import { commandGist, hasMoreThanGist } from './commands';

interface CommandRowProps {
  /**
   * Only what follows the last colon of its name is shown: "a:b:c" reads "/c", and a name without
   * a colon stays whole.
   */
  command: Command;
  tag?: string;
  onPick: () => void;
}

/** One command in the sheet, with a key for the rest of a long description. */
export function CommandRow({ command: { name, description }, tag, onPick }: CommandRowProps) {
  const t = useTranslate();
  // Each mounted row keeps its own state, so several can be open at once, and a remounted one
  // starts with the gist.
  const [expanded, setExpanded] = useState(false);
  return (
    <div className="slash-row">
      <button type="button" className="menu-item slash-pick" onClick={onPick}>
        {/* A plugin's commands are named "plugin:command". */}
        <strong>/{name.split(':').at(-1)}</strong> {tag && <span className="badge slash-tag">{tag}</span>}{' '}
        {description && (
          <span className={expanded ? 'slash-desc open' : 'slash-desc'}>
            {expanded ? description : commandGist(description)}
          </span>
        )}
      </button>
      {hasMoreThanGist(description) && (
        <Key
          look="icon"
          className="slash-more"
          on={expanded}
          aria-label={t(expanded ? 'composer.less' : 'composer.moreAboutIt')}
          aria-expanded={expanded}
          onClick={() => setExpanded(!expanded)}
        >
          <Info size="1em" aria-hidden />
        </Key>
      )}
    </div>
  );
}
