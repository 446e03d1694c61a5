import { useThreadRuntime } from '~/conversation/kit/runtime';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { Note } from '~/shell/ui/Note';

/** Warns that a text that starts with an exclamation mark runs as a shell command. */
export function ShellHint() {
  const t = useTranslate();
  const { composer } = useThreadRuntime();
  return useStore(composer.text, (text) => /^\s*!\s*\S/.test(text)) && <Note>{t('composer.shellHint')}</Note>;
}
