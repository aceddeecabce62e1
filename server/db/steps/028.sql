-- What a keyword looked through when the records of a kind were last remembered.
CREATE TABLE searched (kind TEXT PRIMARY KEY, texts TEXT NOT NULL) WITHOUT ROWID;
