-- Grows with every save, so that nobody writes over what another has changed meanwhile.
ALTER TABLE bill ADD COLUMN version INTEGER NOT NULL DEFAULT 1;
