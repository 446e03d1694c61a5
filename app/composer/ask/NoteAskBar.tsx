import { askAboutOrg } from '~/core/api/organiser/org';
import { requestServer } from '~/core/net/routing/route';
import { AskAboutBar, type AskAboutBarProps } from './AskAboutBar';

interface NoteAskBarProps extends Pick<AskAboutBarProps, 'title' | 'chats'> {
  path: string;
  /** The heading's line; 0 for the whole file. */
  at: number;
}

/** The ask bar under a heading of a note. Each heading has its own draft. */
export const NoteAskBar = ({ path, at, title, chats }: NoteAskBarProps) => (
  <AskAboutBar
    draftKey={`(note) ${path}#${at}`}
    title={title}
    chats={chats}
    server={requestServer('/org/ask', { path })}
    ask={(message) => askAboutOrg(path, at, message)}
  />
);
