export { PromptsPage as default } from '~/settings/prompts/PromptsPage';
