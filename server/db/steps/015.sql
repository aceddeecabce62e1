-- JSON of the batches that a line had taken when its bill was last undone: booked again, it takes the same ones.
ALTER TABLE bill_line ADD COLUMN taken TEXT NOT NULL DEFAULT '[]';
