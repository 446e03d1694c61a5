export { PersonasPage as default } from '~/settings/personas/PersonasPage';
