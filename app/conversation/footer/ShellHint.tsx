import { useThreadRuntime } from '~/conversation/kit/runtime';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { Note } from '~/shell/ui/Note';

/** Says that words after an exclamation mark run as a command. */
export function ShellHint() {
  const t = useTranslate();
  const { composer } = useThreadRuntime();
  return useStore(composer, (text) => /^\s*!\s*\S/.test(text)) && <Note>{t('composer.shellHint')}</Note>;
}
