import { ChatMenuGrid } from '~/shell/nav/menu/ChatMenuGrid';
import { useThreadMenu } from './useThreadMenu';

/** The actions of the page's thread, in the app's menu. */
export function ThreadMenu({ close, onRename }: { close: () => void; onRename: () => void }) {
  const build = useThreadMenu(onRename);
  return <ChatMenuGrid build={(note) => build(close, note)} />;
}
