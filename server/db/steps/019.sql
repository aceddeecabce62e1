-- How many lines a goods has on the bills in force of each kind, written only by the trigger: lists tell their length
-- without reading a million lines.
CREATE TABLE line_count (
  kind TEXT NOT NULL,
  goods INTEGER NOT NULL,
  lines INTEGER NOT NULL,
  PRIMARY KEY (kind, goods)
) WITHOUT ROWID;
INSERT INTO line_count SELECT kind, goods, count(*) FROM bill JOIN bill_line ON bill = bill.id
  WHERE approved = 1 GROUP BY kind, goods;
CREATE TRIGGER lines_counted AFTER UPDATE OF approved ON bill WHEN new.approved <> old.approved BEGIN
  INSERT INTO line_count SELECT new.kind, goods, count(*) * iif(new.approved, 1, -1) FROM bill_line
    WHERE bill = new.id GROUP BY goods
  ON CONFLICT DO UPDATE SET lines = lines + excluded.lines;
END;
