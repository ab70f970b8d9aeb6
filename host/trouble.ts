/** Something that the person at the keyboard can mend. It is told in one sentence, without a stack trace. */
export class Trouble extends Error {}
