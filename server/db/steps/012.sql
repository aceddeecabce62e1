-- Granted records keep the order in which they were given.
ALTER TABLE user_grant ADD COLUMN place INTEGER NOT NULL DEFAULT 0;
CREATE INDEX log_user ON log (user, time);
