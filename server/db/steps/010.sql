-- What a person without a login may see: `opens` says what, as JSON; the same thing keeps its code.
CREATE TABLE share (code TEXT PRIMARY KEY, opens TEXT NOT NULL UNIQUE) WITHOUT ROWID;
-- Tokens for the files behind a code, each for a day.
CREATE TABLE share_token (
  hash TEXT PRIMARY KEY,
  code TEXT NOT NULL REFERENCES share ON DELETE CASCADE,
  made INTEGER NOT NULL
) WITHOUT ROWID;
