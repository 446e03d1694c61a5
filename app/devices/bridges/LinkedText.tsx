import { TextWithLinks } from '~/devices/WebLink';
import { splitLinks } from './loginFields';

/** A text from a bridge, with its web addresses as links. */
export const LinkedText = ({ text }: { text: string }) => <TextWithLinks parts={splitLinks(text)} />;

/** A bridge's instructions as a paragraph; nothing if it gave none. */
export const StepInstructions = ({ text }: { text: string }) =>
  text && (
    <p className="bridge-instructions">
      <LinkedText text={text} />
    </p>
  );
