import { captureTodoForThread, linkOrgToThread, type OrgHeading } from '~/core/api/organiser/org';
import { threadPath } from '~/core/links/threadPath';
import { resultOf } from '~/core/sessions/changes/attempt';
import { newChatDraftKey } from '~/core/sessions/drafts/drafts';
import type { PickEntry } from '~/core/sessions/drafts/picker';
import { insertRef } from '~/core/sessions/drafts/refs';
import { translate } from '~/i18n/runtime';
import { type ActionHost, type ActionTarget, runForHost } from './threadCommands';

/** What the link sheet can do with a thread: mention it in another one, or tie it to a to-do. */
export function linkCommands({ session, title }: ActionTarget, host: ActionHost) {
  const reportLink = (request: Promise<unknown>, todo: string) =>
    runForHost(host, 'share', resultOf(request, translate('thread.linkedTodo', { title: todo })));
  return {
    /** Adds a reference to this thread to the other one's draft, and opens that. */
    shareInto(other: PickEntry | 'new', newChatPath = '/new') {
      insertRef(other === 'new' ? newChatDraftKey : other.session, title, session);
      if (other === 'new') void host.navigate(newChatPath);
      else void host.navigate(threadPath(other.session), { state: { title: other.title } });
    },
    linkTodo: (todo: OrgHeading) => reportLink(linkOrgToThread(todo.path, todo.at, todo.title, session), todo.title),
    newTodo: (text: string) => reportLink(captureTodoForThread(text, session), text),
  };
}
