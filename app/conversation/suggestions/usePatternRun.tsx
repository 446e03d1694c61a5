import { useEffect, useRef } from 'react';
import { useThreadActions } from '~/conversation/actions/context';
import { noPatternAnswer, type ReplyPattern, runPattern } from '~/core/api/conversations/patterns';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { Note } from '~/shell/ui/Note';

export type PatternRun = ReturnType<typeof usePatternRun>;

/**
 * Runs patterns over a chip's text, one at a time. `context` returns the reply that the chip answers. A result that
 * arrives after the component has gone is dropped, so that nothing is sent once the user has closed it.
 */
export function usePatternRun(text: string, context: () => string) {
  const { session } = useThreadActions();
  const action = useAction();
  const mounted = useRef(false);
  useEffect(() => {
    mounted.current = true;
    return () => {
      mounted.current = false;
    };
  }, []);

  type Result = Awaited<ReturnType<typeof runPattern>>;
  const run = <T,>(
    { name, label }: ReplyPattern,
    pick: (result: Result) => T | undefined,
    onDone: (value: T) => void,
  ) =>
    action.run(label, async () => {
      const result = await runPattern({ session, pattern: name, text, context: context() });
      const value = pick(result);
      if (!value) action.setError(result.error || noPatternAnswer);
      else if (mounted.current) onDone(value);
    });

  return {
    /** The label of the running pattern. */
    running: action.running,
    busy: action.busy,
    error: action.error?.message,
    rewrite: (pattern: ReplyPattern, onDone: (text: string) => void) => run(pattern, (result) => result.text, onDone),
    suggest: (pattern: ReplyPattern, onDone: (replies: string[]) => void) =>
      run(pattern, (result) => result.replies, onDone),
  };
}

/** Which pattern is running, or why the last one failed. */
export function PatternStatus({ run: { running, error }, testId }: { run: PatternRun; testId: string }) {
  const t = useTranslate();
  if (running) return <Note testId={`${testId}-busy`}>{t('composer.chipMenuBusy', { label: running })}</Note>;
  if (!error) return null;
  return (
    <Note failed testId={`${testId}-error`}>
      {t('composer.chipMenuFailed', { why: error })}
    </Note>
  );
}
