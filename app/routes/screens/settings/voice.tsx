export { VoicePage as default } from '~/speech/voices/VoicePage';
