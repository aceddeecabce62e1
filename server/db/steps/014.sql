-- What other income and other expenses are for.
ALTER TABLE bill ADD COLUMN gp_type INTEGER REFERENCES gp_type;
CREATE INDEX bill_gp_type ON bill (gp_type) WHERE gp_type IS NOT NULL;
