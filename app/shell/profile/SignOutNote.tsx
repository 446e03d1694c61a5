import { createStore, useStore } from '~/lib/store';
import { Toast } from '~/shell/ui/feedback/Toast';

/** What is left to do after signing out. It outlives the page where the user did. */
export const signOutNote = createStore('');

export function SignOutNote({ floating = false }: { floating?: boolean }) {
  const text = useStore(signOutNote);
  if (!text) return null;
  return (
    <Toast floating={floating} onDismiss={() => signOutNote.set('')}>
      {text}
    </Toast>
  );
}
