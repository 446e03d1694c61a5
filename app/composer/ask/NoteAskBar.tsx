import { askAboutOrg } from '~/core/api/organiser/org';
import { AskAboutBar, type AskAboutBarProps } from './AskAboutBar';

interface NoteAskBarProps extends Pick<AskAboutBarProps, 'title' | 'chats'> {
  /** The server that has the note. */
  server: string;
  path: string;
  /** The heading's line; 0 for the whole file. */
  at: number;
}

/** The ask bar under a heading of a note. Each heading has its own draft. */
export const NoteAskBar = ({ path, at, server, title, chats }: NoteAskBarProps) => (
  <AskAboutBar
    draftKey={`(note) ${server} ${path}#${at}`}
    title={title}
    chats={chats}
    server={server}
    ask={(message) => askAboutOrg(path, at, message, { at: server })}
  />
);
