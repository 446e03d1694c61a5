/*
 * Turns the state of a pattern run into a single note, where a running pattern takes precedence
 * over an error.
 */
import { useTranslate } from '~/i18n/runtime';
import { Note } from '~/shell/ui/Note';
import type { PatternRun } from './usePatternRun';

/** Which pattern is running, or why the last one failed. */
export function PatternStatus({ run: { running, error }, testId }: { run: PatternRun; testId: string }) {
  const t = useTranslate();
  // Checked before the error, so a failure left from an earlier run does not show during a new
  // one.
  if (running) return <Note testId={`${testId}-busy`}>{t('composer.chipMenuBusy', { label: running })}</Note>;
  if (!error) return null;
  return (
    <Note failed testId={`${testId}-error`}>
      {t('composer.chipMenuFailed', { why: error })}
    </Note>
  );
}
