export { PromptsPage as default } from '~/settings/PromptsPage';
