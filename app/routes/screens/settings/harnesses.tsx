export { HarnessesPage as default } from '~/settings/agents/HarnessesPage';
