/*
 * Shows either the welcome, with the changes folded away beneath it, or the unseen notes alone.
 * Both use the same list of notes, and the play key sends the matching text to a server to be
 * spoken. Closing is left to the owner, through one callback.
 */
import { MessageCircleQuestion, Mic, Volume2 } from 'lucide-react';
import type { NewsEntry } from '~/core/api/server/news';
import { sayText } from '~/core/api/speech/speech';
import { usePageServer } from '~/core/net/pageServer';
import { speechServer } from '~/core/net/routing/pinnedServers';
import { useDemoMode } from '~/core/servers/pairingHooks';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { Sheet } from '~/shell/overlay/Sheet';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { NewsList } from './NewsList';
import './news.css';

/**
 * The constant assertion keeps the texts as literal keys, not plain strings. The same array feeds
 * the screen and the spoken text, so the two stay in step.
 */
const welcomePoints = [
  { text: 'welcome.sheetTalk', Icon: Mic },
  { text: 'welcome.sheetHear', Icon: Volume2 },
  { text: 'welcome.sheetAnswer', Icon: MessageCircleQuestion },
] as const;

interface WhatsNewSheetProps {
  welcome: boolean;
  news: readonly NewsEntry[];
  /**
   * Also called when a link to a conversation is followed, so that the sheet doesn't stay on top
   * of it.
   */
  onClose: () => void;
}

/** The welcome, or the notes that the user hasn't seen, with a key that reads them aloud. */
export function WhatsNewSheet({ welcome, news, onClose }: WhatsNewSheetProps) {
  const t = useTranslate();
  const playing = useAction({ quiet: true });
  const demo = useDemoMode();
  const server = usePageServer();
  const title = t(welcome ? 'welcome.sheetTitle' : 'about.whatsNew');
  const list = <NewsList news={news} onOpen={onClose} />;

  const play = () => {
    // The welcome reads out its lead and its points, but not the folded changes. Otherwise the
    // sentences of all the notes given are joined into one flat list.
    const lines = welcome
      ? [t('welcome.sheetLead'), ...welcomePoints.map(({ text }) => t(text))]
      : news.flatMap(({ items }) => items);
    // Blank lines set the title and the sentences apart as paragraphs. The server chosen for
    // speech goes first, and the page's server is used if there is none.
    void playing.run('play', () => sayText([title, ...lines].join('\n\n'), speechServer() ?? server));
  };

  return (
    <Sheet label={title} className="whats-new" onClose={onClose}>
      <div className="whats-new-body">
        {welcome ? (
          <>
            <div className="welcome-entry" data-testid="welcome-entry">
              <p>{t('welcome.sheetLead')}</p>
              <ul>
                {welcomePoints.map(({ text, Icon }) => (
                  <li key={text}>
                    <Icon aria-hidden /> {t(text)}
                  </li>
                ))}
              </ul>
            </div>
            <details data-testid="welcome-changes">
              <summary>{t('welcome.sheetChanges')}</summary>
              {list}
            </details>
          </>
        ) : (
          list
        )}
        <ActionNote of={playing} />
      </div>
      <KeyRow>
        {!demo && (
          <Key data-testid="whats-new-play" busy={playing.busy} onClick={play}>
            <span aria-hidden>{'▶\uFE0E'}</span> {t('about.play')}
          </Key>
        )}
        <Key look="primary" onClick={() => onClose()}>
          {t('about.gotIt')}
        </Key>
      </KeyRow>
    </Sheet>
  );
}
