export { WelcomeScreen as default } from '~/shell/start/WelcomeScreen';
