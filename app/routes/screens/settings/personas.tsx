export { PersonasPage as default } from '~/settings/PersonasPage';
