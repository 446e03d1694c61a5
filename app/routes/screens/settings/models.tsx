export { ModelsPage as default } from '~/settings/models/ModelsPage';
