import type { ServerMessage } from '~/core/thread/messageTypes';

/** What an agent was asked to do: its log's very first message, once that is loaded. Empty otherwise. */
export function agentTask([first]: ServerMessage[], older: boolean): string {
  if (older || first?.role !== 'user' || first.shell || first.command) return '';
  return first.parts
    .flatMap((part) => (part.type === 'text' ? [part.text] : []))
    .join('\n')
    .trim();
}
