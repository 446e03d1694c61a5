import { lazyPart } from '~/lib/async/lazyPart';

/** Most threads are opened without a question, so the form's code comes after the messages. */
export const LazyQuestionForm = lazyPart(async () => (await import('./form/QuestionForm')).QuestionForm);
