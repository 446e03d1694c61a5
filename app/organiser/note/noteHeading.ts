import { orgBlocks } from './orgBlocks';
import { type PlanningStamp, parsePlanning, planningLine } from './orgText';

/** The heading that a note begins with. */
export interface NoteHeading {
  state: string;
  /** A letter, such as "A"; empty without one. */
  priority: string;
  /** By which the server finds it if it has moved. */
  title: string;
  planning: PlanningStamp[];
}

/** Reads the heading at the start of a text; undefined if there is none. `title` is what the server calls the text. */
export function readHeading(text: string, title: string, states: ReadonlySet<string>): NoteHeading | undefined {
  const [line = ''] = text.split(/\r\n?|\n/, 1);
  const [first] = orgBlocks(line, states);
  if (first?.kind !== 'heading') return undefined;
  const { priority = '', words = '' } = /^(?:\[#(?<priority>\w+)\]\s*)?(?<words>.*)$/.exec(first.text)?.groups ?? {};
  return {
    state: first.state,
    priority,
    title: title && line.includes(title) ? title : words,
    planning: parsePlanning(planningLine(text)),
  };
}
