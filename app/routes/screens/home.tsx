import { LazyQuestionForm } from '~/conversation/questions/ApprovalCard';
import { QuestionForm } from '~/conversation/questions/form/QuestionForm';
import { useCurrentPairingKey } from '~/core/servers/pairingHooks';
import { HomePage } from '~/lists/home/HomePage';

// An agent's question may be the first thing on the page, and must not push the rest down later.
LazyQuestionForm.provide(QuestionForm);

/** The page starts anew with another server or account, so that nothing of the last one stays on it. */
export default function HomeRoute() {
  return <HomePage key={useCurrentPairingKey()} />;
}
