-- Tells which bills have a goods, and which lines a remark, without reading the lines.
DROP INDEX bill_line_goods;
CREATE INDEX bill_line_goods ON bill_line (goods, party, bill);
CREATE INDEX bill_line_remark ON bill_line (data) WHERE data <> '';
