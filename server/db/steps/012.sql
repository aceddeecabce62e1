-- Granted records keep the order in which they were given.
ALTER TABLE user_grant ADD COLUMN place INTEGER NOT NULL DEFAULT 0;
