const refNote = /\s*@\[[^[\]\r\n]*\] is conversation [\w-]+ \([^)\r\n]*\)/g;

/** A text without the notes that a server appends for references to other conversations. */
export const stripRefNotes = (text: string) => text.replace(refNote, '');
