-- What a company has changed on its receipts, field by field: two people who change two fields keep both.
-- The field "img" holds the pictures' addresses.
CREATE TABLE receipt_field (
  kind TEXT NOT NULL,
  fieldid TEXT NOT NULL,
  text TEXT NOT NULL,
  ifshow INTEGER NOT NULL,
  PRIMARY KEY (kind, fieldid)
) WITHOUT ROWID;
