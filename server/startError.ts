/** Something the person who starts the server can mend; told in one sentence. */
export class StartError extends Error {}
